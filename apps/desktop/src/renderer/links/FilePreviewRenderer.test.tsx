import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { FilePreviewRenderer } from './FilePreviewRenderer.tsx';

test.each([
  { content: '{"id": 1234567890123456789}', shown: '1234567890123456789' },
  { content: '{"id": 1', shown: '{"id": 1' },
])('a JSON file shows $shown', async ({ content, shown }) => {
  await render(
    <FilePreviewRenderer
      state={{ type: 'json', filePath: '/a/data.json', content }}
      onClose={() => {}}
      loadDataUrl={async () => ''}
      loadPdfData={async () => new Uint8Array()}
    />,
  );
  await expect.element(page.getByRole('dialog')).toHaveTextContent(shown);
});
