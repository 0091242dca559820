import { IMAGE_LIMITS, validateImageForClaudeAPI } from '@zentrove/core/attachments/image-limits';
import { reasonOf } from '@zentrove/core/text/reason-of';
import { ipcLog } from '../logger.ts';
import { openPicture } from '../thumbnails/pictures.ts';

interface Size {
  width: number;
  height: number;
}

/** Gives a picture as the model takes it, when it is too large as it is. Throws when nothing helps. */
export async function fitImage(bytes: Buffer, mimeType: string): Promise<Buffer | undefined> {
  const { width, height } = await readSize(bytes);
  const target = chooseSize(bytes.length, { width, height });
  if (!target) return undefined;
  try {
    const smaller = await resize(bytes, target, mimeType);
    const saved = Math.round((1 - smaller.length / bytes.length) * 100);
    ipcLog.info(`Image resized: ${bytes.length} → ${smaller.length} bytes (${saved}% reduction)`);
    return smaller;
  } catch (error) {
    const reason = reasonOf(error);
    throw new Error(
      `Image too large (${width}×${height}) and automatic resize failed: ${reason}. Please manually resize it before attaching.`,
      { cause: error },
    );
  }
}

/**
 * Of what cannot be decoded only the bytes count, as of a drawing: as pixels it could no longer be changed. A long animation would
 * stand still.
 */
async function readSize(bytes: Buffer): Promise<Size> {
  const none = { width: 0, height: 0 };
  try {
    const { format, autoOrient } = await (await openPicture(bytes)).metadata();
    const isAnimation = format === 'gif' && bytes.length > IMAGE_LIMITS.MAX_SIZE;
    return format === 'svg' || isAnimation ? none : autoOrient;
  } catch {
    return none;
  }
}

function chooseSize(byteCount: number, { width, height }: Size): Size | undefined {
  const verdict = validateImageForClaudeAPI(byteCount, width, height);
  if (verdict.valid) return verdict.suggestedSize;
  if (verdict.errorCode === 'size_exceeded') {
    // The photos of many phones are that large.
    if (width > 0) return chooseSize(0, { width, height }) ?? { width, height };
    throw new Error(verdict.error);
  }
  const { MAX_DIMENSION } = IMAGE_LIMITS;
  const scale = Math.min(MAX_DIMENSION / width, MAX_DIMENSION / height);
  const shorten = (edge: number) => Math.max(1, Math.floor(edge * scale));
  const target = { width: shorten(width), height: shorten(height) };
  ipcLog.info(
    `Image exceeds ${MAX_DIMENSION}px limit (${width}×${height}), will resize to ${target.width}×${target.height}`,
  );
  return target;
}

async function resize(bytes: Buffer, { width, height }: Size, mimeType: string): Promise<Buffer> {
  const { JPEG_QUALITY_HIGH, JPEG_QUALITY_FALLBACK, MAX_SIZE } = IMAGE_LIMITS;
  const picture = (await openPicture(bytes)).resize(width, height, { fit: 'fill', kernel: 'lanczos3' });
  const isPhoto = mimeType === 'image/jpeg';
  const result = await (isPhoto ? picture.jpeg({ quality: JPEG_QUALITY_HIGH }) : picture.png()).toBuffer();
  if (result.length <= MAX_SIZE) return result;
  const smaller = await picture
    .clone()
    // JPEG knows no transparency, which would become black.
    .flatten({ background: 'white' })
    .jpeg({ quality: JPEG_QUALITY_FALLBACK })
    .toBuffer();
  if (smaller.length <= MAX_SIZE) return smaller;
  const megabytes = (smaller.length / 1024 / 1024).toFixed(1);
  throw new Error(`Image still too large after resize (${megabytes}MB). Please use a smaller image.`);
}
