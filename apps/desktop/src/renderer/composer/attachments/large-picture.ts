import { IMAGE_LIMITS } from '@zentrove/core/attachments/image-limits';
import type { FileAttachment } from '#contract';

const { MAX_SIZE, JPEG_QUALITY_HIGH } = IMAGE_LIMITS;
/** A drawing could no longer be changed, and an animation would stand still. */
const LOSES_MORE_THAN_BYTES = /^image\/(?:svg|gif)/;
/** How much shorter each edge becomes when fewer bytes for each pixel are not enough. */
const STEP = 0.7;

/** Tells whether a file is a picture that no model takes as it is. */
export function isTooLarge({ type, size, base64 }: FileAttachment): boolean {
  return type === 'image' && size > MAX_SIZE && Boolean(base64);
}

/**
 * No model takes a picture above a certain size, as screenshots of large screens often are. Gives such a one with fewer bytes.
 * One for which that cannot be done goes along as any other file, whole.
 */
export async function lightenPicture(attachment: FileAttachment): Promise<FileAttachment> {
  const { base64 = '', mimeType } = attachment;
  if (!isTooLarge(attachment)) return attachment;
  if (LOSES_MORE_THAN_BYTES.test(mimeType)) return { ...attachment, type: 'unknown' };
  try {
    const picture = await createImageBitmap(new Blob([toBytes(base64)], { type: mimeType }));
    const lighter = await encode(picture);
    picture.close();
    // It keeps its kind, by which the session chooses how to store it.
    return { ...attachment, size: lighter.size, base64: await toBase64(lighter) };
  } catch (error) {
    console.error('[FreeFormInput] Failed to make a picture smaller:', error);
    return { ...attachment, type: 'unknown' };
  }
}

async function encode(picture: ImageBitmap, scale = 1): Promise<Blob> {
  const width = Math.max(1, Math.round(picture.width * scale));
  const height = Math.max(1, Math.round(picture.height * scale));
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('There is nothing to draw on.');
  // JPEG knows no transparency, which would become black.
  context.fillStyle = 'white';
  context.fillRect(0, 0, width, height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, width, height);
  const result = await canvas.convertToBlob({ type: 'image/jpeg', quality: JPEG_QUALITY_HIGH / 100 });
  return result.size <= MAX_SIZE ? result : encode(picture, scale * STEP);
}

function toBytes(base64: string): Uint8Array<ArrayBuffer> {
  const text = atob(base64);
  const bytes = new Uint8Array(text.length);
  for (let index = 0; index < text.length; index += 1) bytes[index] = text.charCodeAt(index);
  return bytes;
}

function toBase64(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener('load', () => resolve(String(reader.result).replace(/^[^,]*,/, '')));
    reader.addEventListener('error', () => reject(reader.error ?? new Error('It cannot be read.')));
    reader.readAsDataURL(blob);
  });
}
