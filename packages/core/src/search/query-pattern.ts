const MARKS = '[*_~`\\[\\]\\\\]';

/** What Markdown has between the words of a sentence and nobody sees: marks, and where a link leads. */
export const HIDDEN_PARTS = `(?:${MARKS}|\\]\\([^)\\]\\s"\\\\]*\\))*`;

interface QueryPatternOptions {
  /** What may stand between two words or signs. */
  between?: string;
  write?: (part: string) => string;
  blank?: string;
}

/** Writes a query as a pattern. Where it has a space, a line may end. */
export function writePattern(
  query: string,
  { between = '', write = escapePattern, blank = String.raw`\s` }: QueryPatternOptions = {},
): string {
  const parts = query.normalize('NFC').match(/\s+|[\p{L}\p{N}]+|[^]/gu) ?? [];
  // The names of files on a Mac have their accents apart.
  const writeWord = (part: string) => {
    const apart = part.normalize('NFD');
    return apart === part ? write(part) : `(?:${write(part)}|${write(apart)})`;
  };
  return parts
    .map((part, index) => {
      const before = parts[index - 1];
      const isBlank = /\s/.test(part);
      // A long row of blanks or marks would be read again from each of them.
      if (before === undefined) return isBlank ? blank : writeWord(part);
      const gap = isMark.test(before) ? '' : between;
      return gap + (isBlank ? `${blank}+` : writeWord(part));
    })
    .join('');
}

const isMark = new RegExp(MARKS);

export function escapePattern(text: string): string {
  return text.replaceAll(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`);
}
