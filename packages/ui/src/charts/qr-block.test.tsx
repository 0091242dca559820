import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { MarkdownQrBlock } from './qr-block.tsx';

test('a code holds the text without the space around it, and so does the clipboard', async () => {
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  const address = 'https://example.com/link';
  const screen = await render(
    <>
      <MarkdownQrBlock code={address} />
      <MarkdownQrBlock code={`\n  ${address}\n`} />
    </>,
  );
  const [path, spaced] = Array.from(document.querySelectorAll('[aria-label="QR code"] path'), (squares) =>
    squares.getAttribute('d'),
  );
  expect(path).toMatch(/^M1 1h1v1h-1zM2 1h1v1h-1z/);
  expect(spaced).toBe(path);
  await screen.getByRole('button', { name: 'Copy QR data' }).nth(1).click();
  await expect.poll(() => writeText.mock.calls).toEqual([[address]]);
});

test.each([
  ['nothing', ' \n'],
  ['more than any code holds', 'x'.repeat(5000)],
])('%s stays text', async (_name, code) => {
  const screen = await render(<MarkdownQrBlock code={code} />);
  await expect.element(screen.getByText('plain text')).toBeVisible();
  expect(document.querySelector('[aria-label="QR code"]')).toBeNull();
});
