import type { Sharp } from 'sharp';
import type { Pixels } from './bitmap.ts';

const LONGEST_WORK_SECONDS = 20;

/**
 * Decodes a picture, a photo as it was held up. The library comes with the first one, since it brings a program along that
 * would slow the start.
 * @param failOn Like browsers, it draws what there is of a damaged picture. The photos of some phones are full of harmless faults.
 */
export async function openPicture(
  input: string | Uint8Array | Pixels,
  failOn: 'none' | 'truncated' = 'none',
): Promise<Sharp> {
  const { default: sharp } = await import('sharp');
  // It would give the old picture of a file that has changed.
  sharp.cache(false);
  const picture =
    typeof input === 'string' || input instanceof Uint8Array
      ? sharp(input, { failOn })
      : sharp(input.data, { raw: { width: input.width, height: input.height, channels: 4 } });
  return picture.autoOrient().timeout({ seconds: LONGEST_WORK_SECONDS });
}
