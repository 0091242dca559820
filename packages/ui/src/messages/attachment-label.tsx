import type { StoredAttachment } from '@zentrove/core/attachments/attachment';
import { getFileTypeLabel } from './file-type-label.ts';

interface AttachmentLabelProps {
  attachment: Pick<StoredAttachment, 'name' | 'type' | 'mimeType'>;
}

/** The name of an attached file, and below it what kind of file it is. */
export function AttachmentLabel({ attachment: { name, type, mimeType } }: AttachmentLabelProps) {
  return (
    <span className="flex max-w-[120px] min-w-0 flex-col gap-0.5">
      <span title={name} className="line-clamp-2 text-xs leading-tight font-medium break-all">
        {name}
      </span>
      <span className="text-[11px] leading-tight text-muted-foreground">
        {getFileTypeLabel(type, mimeType, name)}
      </span>
    </span>
  );
}
