import type { StoredAttachment } from '@zentrove/core/attachments/attachment';
import { cn } from '../cn.ts';
import { AttachmentLabel } from './attachment-label.tsx';
import { FileTypeIcon } from './file-type-icon.tsx';

interface AttachmentTileProps {
  attachment: StoredAttachment;
  onFileClick?: (path: string) => void;
}

export function AttachmentTile({ attachment, onFileClick }: AttachmentTileProps) {
  const { type, name, mimeType, storedPath, thumbnailBase64 } = attachment;
  const isImage = type === 'image';
  const preview = thumbnailBase64 ? (
    <img
      src={`data:image/png;base64,${thumbnailBase64}`}
      alt=""
      className={cn('size-full object-cover', !isImage && 'object-top')}
    />
  ) : (
    <FileTypeIcon type={type} mimeType={mimeType} className={isImage ? 'size-[20px]' : undefined} />
  );
  const button = {
    type: 'button',
    title: `Click to open ${name}`,
    onClick: () => storedPath && onFileClick?.(storedPath),
  } as const;

  if (isImage) {
    return (
      <button
        {...button}
        className={cn(
          TILE,
          'flex size-[56px] items-center justify-center overflow-hidden shadow-minimal',
          !thumbnailBase64 && 'bg-foreground/5',
        )}
      >
        {preview}
      </button>
    );
  }
  return (
    <button
      {...button}
      className={cn(TILE, 'flex items-center gap-2.5 bg-foreground/5 p-1.5 pe-3 text-left')}
    >
      <span className="flex h-[44px] w-[32px] shrink-0 items-center justify-center overflow-hidden rounded-[5px] bg-background shadow-minimal">
        {preview}
      </span>
      <AttachmentLabel attachment={attachment} />
    </button>
  );
}

const TILE = 'cursor-pointer rounded-[8px] transition-opacity hover:opacity-80';
