import type { FileAttachment } from '@zentrove/core/attachments/attachment';
import { readFileAttachment } from '@zentrove/shared/attachments/file-attachment';
import { validateFilePath } from '../files/file-guard.ts';
import { createThumbnail } from '../thumbnails/create-thumbnail.ts';
import { ATTACHMENT_THUMBNAIL } from './store-attachment.ts';

/** Reads a file that the user attaches, with a small picture of it. */
export async function readAttachment(path: string): Promise<FileAttachment | null> {
  const file = await validateFilePath(path);
  const attachment = readFileAttachment(file);
  if (!attachment) return null;
  const thumbnail = await createThumbnail(file, ATTACHMENT_THUMBNAIL);
  return thumbnail ? { ...attachment, thumbnailBase64: thumbnail.toString('base64') } : attachment;
}
