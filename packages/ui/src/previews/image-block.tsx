import { Image } from 'lucide-react';
import { usePlatform } from '../context/platform.tsx';
import type { FencedBlockProps } from '../fences/fenced-blocks.ts';
import { ImagePreviewOverlay } from './image-preview-overlay.tsx';
import { PreviewBlock } from './preview-block.tsx';

const TEXTS = {
  loading: 'Loading image...',
  failure: 'Failed to load image',
  refusal: 'Cannot load image',
};

/** Shows pictures from the disk. */
export function MarkdownImageBlock({ code, className }: FencedBlockProps) {
  const { onReadFileDataUrl } = usePlatform();
  return (
    <PreviewBlock
      code={code}
      className={className}
      name="MarkdownImageBlock"
      icon={Image}
      defaultTitle="Image Preview"
      read={onReadFileDataUrl}
      texts={TEXTS}
    >
      {({ title, item, files: { contents, load }, message, overlay }) => (
        <>
          {contents.has(item.src) && (
            <img
              src={contents.get(item.src)}
              alt={title ?? 'Generated image'}
              draggable={false}
              className="block w-full"
            />
          )}
          {message}
          <ImagePreviewOverlay {...overlay} filePath={item.src} loadDataUrl={load} />
        </>
      )}
    </PreviewBlock>
  );
}
