import type { FileAttachment } from '@zentrove/core/attachments/attachment';
import { IMAGE_LIMITS, validateImageForClaudeAPI } from '@zentrove/core/attachments/image-limits';
import { findImageType } from '@zentrove/shared/attachments/image-type';
import { createThumbnailOfData } from '../thumbnails/create-thumbnail.ts';
import { openPicture } from '../thumbnails/pictures.ts';

/**
 * Draws anew which pictures of a message the model could not see, though the user sees them: a scan, a drawing, half a download, on
 * a Mac also the photo of a phone. What nobody here can draw goes along as a file only, since the whole message would be refused.
 */
export function drawUnseenPictures(attachments: FileAttachment[]): Promise<FileAttachment[]> {
  return Promise.all(
    attachments.map(async (attachment) => {
      const { type, base64, mimeType } = attachment;
      if (type !== 'image' || !base64) return attachment;
      const bytes = Buffer.from(base64, 'base64');
      if (findImageType(base64) && (await isAccepted(bytes))) return attachment;
      const size = IMAGE_LIMITS.OPTIMAL_EDGE;
      const picture = await createThumbnailOfData(bytes, mimeType, { size }).catch(() => undefined);
      return { ...attachment, base64: picture?.toString('base64') };
    }),
  );
}

/** The model's service takes none that is damaged or too large. */
async function isAccepted(bytes: Buffer): Promise<boolean> {
  try {
    const picture = await openPicture(bytes, 'truncated');
    const { width, height } = await picture.metadata();
    // Only this reads it to its end.
    await picture.resize(1).toBuffer();
    return validateImageForClaudeAPI(bytes.length, width, height).valid;
  } catch {
    return false;
  }
}
