import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { loadDiffBlock } from './diff-block.tsx';

const readDiffs = (container: Element) =>
  [...container.querySelectorAll('diffs-container')].map(({ shadowRoot }) => shadowRoot?.textContent ?? '');

test('a patch shows its changes, file by file', async () => {
  const DiffBlock = await loadDiffBlock();
  const change = (name: string) => `--- a/${name}\n+++ b/${name}\n@@ -1 +1 @@\n-old ${name}\n+new ${name}\n`;
  const screen = await render(<DiffBlock code={change('one.ts') + change('two.ts')} />);
  await expect.poll(() => readDiffs(screen.container).length).toBe(2);
  await expect.poll(() => readDiffs(screen.container)[1]).toMatch(/two\.ts[^]*old two\.ts[^]*new two\.ts/);
});
