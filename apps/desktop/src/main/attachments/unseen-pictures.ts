import type { FileAttachment } from '@zentrove/core/attachments/attachment';
import { IMAGE_LIMITS } from '@zentrove/core/attachments/image-limits';
import { findImageType } from '@zentrove/shared/attachments/image-type';
import { createThumbnailOfData } from '../thumbnails/create-thumbnail.ts';

/**
 * Draws anew which pictures of a message the model could not see, though the user sees them: a scan, a drawing, on a Mac also the
 * photo of a phone. What nobody here can draw stays as it is.
 */
export function drawUnseenPictures(attachments: FileAttachment[]): Promise<FileAttachment[]> {
  return Promise.all(
    attachments.map(async (attachment) => {
      const { type, base64, mimeType } = attachment;
      if (type !== 'image' || !base64 || findImageType(base64)) return attachment;
      const bytes = Buffer.from(base64, 'base64');
      const size = IMAGE_LIMITS.OPTIMAL_EDGE;
      const picture = await createThumbnailOfData(bytes, mimeType, { size }).catch(() => undefined);
      return picture ? { ...attachment, base64: picture.toString('base64') } : attachment;
    }),
  );
}
