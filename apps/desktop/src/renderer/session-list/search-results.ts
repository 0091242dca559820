import { fuzzyScore } from '@zentrove/core/search/fuzzy-score';
import { getSessionTitle } from '../sessions/session-title.ts';
import type { ListedSession } from './listed-sessions.ts';

/** More than anybody reads. Whoever does not find it there types another word. */
export const MAX_SEARCH_RESULTS = 100;

export interface SearchSections {
  matching: ListedSession[];
  /** What lies outside the filter of the list. */
  others: ListedSession[];
}

/**
 * Gives the sessions that have the query in their title, then those that have it in their messages, the most hits first. Equal
 * ones stay in the order in which they are given.
 *
 * @param matchCounts the hits in the messages of each session that has some
 */
export function findSessions(
  sessions: readonly ListedSession[],
  query: string,
  matchCounts: ReadonlyMap<string, number>,
): ListedSession[] {
  const isInTitle = createTitleMatcher(query);
  const inTitle = sessions.filter(isInTitle);
  const known = new Set(inTitle);
  const inMessages = sessions.filter((session) => matchCounts.has(session.id) && !known.has(session));
  const byCount = (one: ListedSession, other: ListedSession) =>
    (matchCounts.get(other.id) ?? 0) - (matchCounts.get(one.id) ?? 0);
  return [...inTitle.sort(byCount), ...inMessages.sort(byCount)];
}

/** Shares the first results out. Without a filter, all of them match. */
export function divideResults(
  found: readonly ListedSession[],
  isInFilter: ((session: ListedSession) => boolean) | undefined,
): SearchSections {
  const shown = found.slice(0, MAX_SEARCH_RESULTS);
  const matching = isInFilter ? shown.filter(isInFilter) : shown;
  const inFilter = new Set(matching);
  return { matching, others: shown.filter((session) => !inFilter.has(session)) };
}

/** A title is found by its words in their order, and by any part as it stands. */
function createTitleMatcher(query: string): (session: ListedSession) => boolean {
  const wanted = query.trim().toLowerCase();
  if (wanted === '') return () => false;
  const words = wanted.match(/[\p{L}\p{N}']+/gu) ?? [];
  return (session) => {
    const title = getLowerTitle(session);
    if (title.includes(wanted)) return true;
    // Most titles lack a word, which is found out sooner.
    return words.every((word) => title.includes(word)) && fuzzyScore(title, wanted) > 0;
  };
}

const lowerTitles = new WeakMap<ListedSession, string>();

/** A title may have to be made from the first message, which takes a while for thousands of sessions. */
function getLowerTitle(session: ListedSession): string {
  const title = lowerTitles.get(session) ?? getSessionTitle(session).toLowerCase();
  lowerTitles.set(session, title);
  return title;
}
