import { cutText } from '../text/cut-text.ts';

const MAX_TITLE_LENGTH = 50;

/** Leaves out tags, and the edit requests that the app itself puts in front of what the user has written. */
export function removeMarkup(text: string): string {
  // What is never closed is matched once, up to the end, and stays. Or each "<" of a long table would search it all.
  const removeClosed = (match: string, end: string) => (end ? '' : match);
  return text
    .replaceAll(/<edit_request>[^]*?(<\/edit_request>|$)/g, removeClosed)
    .replaceAll(/<[^>]+(>|$)/g, removeClosed);
}

/** Cuts a text to the length of a session's title. */
export function shortenTitle(text: string): string {
  if (text.length <= MAX_TITLE_LENGTH) return text;
  return `${cutText(text, MAX_TITLE_LENGTH)}…`;
}
