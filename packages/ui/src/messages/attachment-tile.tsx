import type { StoredAttachment } from '@zentrove/core/attachments/attachment';
import { cn } from '../cn.ts';
import { FileTypeIcon } from './file-type-icon.tsx';
import { getFileTypeLabel } from './file-type-label.ts';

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
      <span className="flex max-w-[120px] min-w-0 flex-col gap-0.5">
        <span title={name} className="line-clamp-2 text-xs leading-tight font-medium break-all">
          {name}
        </span>
        <span className="text-[11px] leading-tight text-muted-foreground">
          {getFileTypeLabel(type, mimeType, name)}
        </span>
      </span>
    </button>
  );
}

const TILE = 'cursor-pointer rounded-[8px] transition-opacity hover:opacity-80';
