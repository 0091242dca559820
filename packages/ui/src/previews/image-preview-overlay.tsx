import { Image } from 'lucide-react';
import { FrameMessage } from '../block-frame/table-frame.tsx';
import { CopyButton } from '../overlays/copy-button.tsx';
import { PreviewOverlay, type PreviewOverlayProps } from '../overlays/preview-overlay.tsx';
import { useLoadedFile, type ReadFile } from './preview-files.ts';

export interface ImagePreviewOverlayProps extends Pick<PreviewOverlayProps, 'isOpen' | 'onClose' | 'theme'> {
  filePath: string;
  /** A new function makes the overlay load its picture again. */
  loadDataUrl: ReadFile<string>;
}

/** Shows a picture in the whole window. */
export function ImagePreviewOverlay({
  isOpen,
  onClose,
  theme,
  filePath,
  loadDataUrl,
}: ImagePreviewOverlayProps) {
  const file = useLoadedFile((isOpen && filePath) || undefined, loadDataUrl, 'Failed to load image');
  return (
    <PreviewOverlay
      isOpen={isOpen}
      onClose={onClose}
      theme={theme}
      typeBadge={{ icon: Image, label: 'Image', variant: 'purple' }}
      filePath={filePath}
      headerActions={<CopyButton title="Copy path" content={filePath} />}
      error={file?.error === undefined ? undefined : { label: 'Load Failed', message: file.error }}
    >
      <div className="flex justify-center px-6">
        {file?.content !== undefined && (
          <img
            src={file.content}
            alt={filePath.slice(filePath.lastIndexOf('/') + 1)}
            draggable={false}
            className="max-h-[calc(100vh-96px)] max-w-full rounded-[8px] object-contain"
          />
        )}
        {file && file.content === undefined && file.error === undefined && (
          <FrameMessage>Loading image...</FrameMessage>
        )}
      </div>
    </PreviewOverlay>
  );
}
