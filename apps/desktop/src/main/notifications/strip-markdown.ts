import { remark } from 'remark';
import stripFormatting from 'strip-markdown';

// The toolkit writes Markdown again. Plain text has none of its backslashes.
const plainText = remark()
  .use(stripFormatting)
  .data('settings', { handlers: { text: ({ value }: { value: string }) => value } });

/** Gives the readable words of a Markdown text on one line, without emoji. */
export function stripMarkdown(text: string | undefined): string {
  return String(plainText.processSync(text ?? ''))
    .replaceAll(/[\p{Emoji_Presentation}\p{Extended_Pictographic}]/gu, '')
    .replaceAll(/\s+/g, ' ')
    .trim();
}
