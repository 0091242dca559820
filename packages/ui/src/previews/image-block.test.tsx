import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { PlatformProvider } from '../context/platform.tsx';
import { MarkdownImageBlock } from './image-block.tsx';

const PICTURE = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==';

test('a picture is read once for the text and the overlay', async () => {
  const onReadFileDataUrl = vi.fn(async () => PICTURE);
  const screen = await render(
    <PlatformProvider actions={{ onReadFileDataUrl }}>
      <MarkdownImageBlock code='{"src":"/a/b/cat.png","title":"A cat","model":"x"}' />
    </PlatformProvider>,
  );
  await expect.element(screen.getByRole('img', { name: 'A cat' })).toHaveAttribute('src', PICTURE);
  await expect.element(screen.getByTitle('Select item')).not.toBeInTheDocument();
  await screen.getByTitle('View Fullscreen').click();
  await expect.element(screen.getByRole('dialog').getByRole('img', { name: 'cat.png' })).toBeVisible();
  expect(onReadFileDataUrl).toHaveBeenCalledTimes(1);
});

test('a picture that cannot be read says why, and a text that names none stays code', async () => {
  const onReadFileDataUrl = () => Promise.reject(new Error(''));
  const screen = await render(
    <PlatformProvider actions={{ onReadFileDataUrl }}>
      <MarkdownImageBlock code='{"src":"/gone.png"}' />
      <MarkdownImageBlock code='{"title":"Nothing"}' />
    </PlatformProvider>,
  );
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Failed to load image');
  await expect.element(screen.getByText('"Nothing"')).toBeVisible();
});
