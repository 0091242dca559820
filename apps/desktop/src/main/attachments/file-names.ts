import { cutText } from '@zentrove/core/text/cut-text';

/** In bytes as in characters: with what is put around it, a longer name would not fit on most drives. */
const LONGEST_NAME = 200;

/** Makes of a name from outside one that any system takes, and that stays in the folder in which it is put. */
export function sanitizeFilename(name: string): string {
  const plain = name
    .replaceAll(/[/\\<>:"|?*]/g, '_')
    // oxlint-disable-next-line no-control-regex
    .replaceAll(/[\u0000-\u001F]/g, '')
    .replaceAll(/\.{2,}/g, '.')
    .replaceAll(/^[.\s]+|[.\s]+$/g, '');
  let short = cutText(plain, LONGEST_NAME);
  while (Buffer.byteLength(short) > LONGEST_NAME) short = cutText(short, short.length - 1);
  return short || 'unnamed';
}
