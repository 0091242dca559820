import type { AttachmentType } from '@zentrove/core/attachments/attachment';
import { FileText, Image } from 'lucide-react';
import { cn } from '../cn.ts';

interface FileTypeIconProps {
  type: AttachmentType;
  mimeType: string;
  className?: string;
}

/** Stands for an attachment that has no picture. */
export function FileTypeIcon({ type, mimeType, className }: FileTypeIconProps) {
  if (type === 'image') return <Image className={cn('size-[16px] text-accent', className)} />;
  return <FileText className={cn('size-[16px]', getColor(type, mimeType), className)} />;
}

function getColor(type: AttachmentType, mimeType: string): string {
  if (CODE_TYPE.test(mimeType)) return 'text-success';
  if (type === 'pdf') return 'text-destructive';
  return type === 'office' ? 'text-accent' : 'text-muted-foreground';
}

const CODE_TYPE =
  /^(?:application\/(?:javascript|typescript|json|xml)|text\/(?:javascript|typescript|css|html|xml|yaml|x-.*))$/;
