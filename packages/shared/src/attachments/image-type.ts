export type ImageType = 'image/png' | 'image/jpeg' | 'image/gif' | 'image/webp';

/** How the pictures begin that the model can see. */
const BEGINNINGS: readonly [RegExp, ImageType][] = [
  [/^\xFF\xD8\xFF/, 'image/jpeg'],
  [/^\x89PNG/, 'image/png'],
  [/^GIF8/, 'image/gif'],
  [/^RIFF[^]{4}WEBP/, 'image/webp'],
];

/**
 * Gives nothing for a kind of picture that the model cannot see. The name of a file often tells another kind, which the model's
 * service refuses with the whole conversation.
 */
export function findImageType(base64: string): ImageType | undefined {
  const beginning = Buffer.from(base64.slice(0, 16), 'base64').toString('latin1');
  return BEGINNINGS.find(([pattern]) => pattern.test(beginning))?.[1];
}
