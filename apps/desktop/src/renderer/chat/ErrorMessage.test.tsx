import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import type { Message } from '#contract';
import { ErrorMessage } from './ErrorMessage.tsx';

const raw = 'x'.repeat(250);

test.each<[string, Partial<Message>, string[]]>([
  ['nothing more', {}, []],
  ['what the service has said', { errorOriginal: raw }, [`Raw: ${raw.slice(0, 200)}...`]],
  [
    'each of them once',
    { errorDetails: ['Status: 529', 'Raw error: full'], errorOriginal: 'full' },
    ['Status: 529', 'Raw error: full'],
  ],
])('the details of an error: %s', async (_name, fields, lines) => {
  const message: Message = { id: 'e', role: 'error', content: 'It failed', timestamp: 1, ...fields };
  const screen = await render(<ErrorMessage message={message} />);
  const toggle = screen.getByRole('button', { name: 'Show technical details' });
  if (lines.length === 0) return expect(toggle.query()).toBe(null);
  await toggle.click();
  await expect.element(screen.getByRole('button', { name: 'Hide technical details' })).toBeVisible();
  for (const line of lines) await expect.element(screen.getByText(line, { exact: true })).toBeVisible();
  expect(screen.container.querySelectorAll('.font-mono p')).toHaveLength(lines.length);
});
