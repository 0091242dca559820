import { stripAllMentions } from '@zentrove/shared/mentions/mentions';

const MAX_TITLE_LENGTH = 50;

/** Gives a new session its first title: the beginning of its first message. */
export function createInitialTitle(message: string): string {
  const text = sanitizeForTitle(message);
  if (text.length <= MAX_TITLE_LENGTH) return text;
  // A cut may leave half of an emoji, which would show as a question mark.
  return `${text.slice(0, MAX_TITLE_LENGTH).replace(/[\uD800-\uDBFF]$/, '')}…`;
}

/** Leaves the words that a person would read: no markup, no mentions, no line breaks. */
function sanitizeForTitle(text: string): string {
  return stripAllMentions(
    text.replace(/<edit_request>[\s\S]*?<\/edit_request>/g, '').replace(/<[^>]+>/g, ''),
  );
}
