import { stripAllMentions } from '@zentrove/core/mentions/mentions';
import { removeMarkup, shortenTitle } from '#contract';

/** Gives a new session its first title: the beginning of its first message, in the words that a person would read. */
export function createInitialTitle(message: string): string {
  return shortenTitle(stripAllMentions(removeMarkup(message)));
}
