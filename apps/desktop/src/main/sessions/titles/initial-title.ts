import { stripAllMentions } from '@zentrove/core/mentions/mentions';
import { type ContentBadge, removeMarkup, shortenTitle } from '#contract';

/**
 * Gives a new session its first title: the beginning of its first message, in the words that a person would read. What a
 * badge stands for is called by the badge's label.
 */
export function createInitialTitle(message: string, badges: ContentBadge[] = []): string {
  const text = badges.reduce(
    (content, { rawText, label }) => substituteBadgeLabelForTitle(content, rawText, label),
    message,
  );
  return shortenTitle(sanitizeForTitle(text));
}

/** Puts a badge's label in the place of its text, apart from the words beside it. */
function substituteBadgeLabelForTitle(content: string, rawText: string, label: string): string {
  const name = label.trim();
  const start = rawText ? content.indexOf(rawText) : -1;
  if (!name || start === -1) return content;
  const before = content.slice(0, start).replace(/\S$/, '$& ');
  const after = content.slice(start + rawText.length).replace(/^\S/, ' $&');
  return before + name + after;
}

/** Leaves out edit requests, tags and mentions. The result is one line. */
function sanitizeForTitle(content: string): string {
  return stripAllMentions(removeMarkup(content));
}
