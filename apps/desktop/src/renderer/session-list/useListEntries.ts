import { useMemo } from 'react';
import type { SessionFilter } from '#contract/navigation-state';
import type * as LateParts from './late-parts.ts';
import type { ListedSession } from './listed-sessions.ts';
import { sessionMatchesCurrentFilter, type FilterMatchOptions } from './session-match.ts';
import type { ListEntry } from './SessionRows.tsx';

export interface ListEntriesOptions extends FilterMatchOptions<ListedSession> {
  items: readonly ListedSession[];
  filter: SessionFilter | undefined;
  /** None while nothing is searched for. */
  query: string | undefined;
  matchCounts: ReadonlyMap<string, number>;
  /** Undefined until they are loaded. Nothing is searched for before. */
  parts: typeof LateParts | undefined;
  /** Stand in the list whatever it is narrowed by, since nobody has given them a label yet. */
  begunIds?: readonly string[];
}

/** What the list shows, in its order: the sessions alone, and with the headers between them. */
export function useListEntries({
  items,
  filter,
  query,
  matchCounts,
  parts,
  evaluateViews,
  labels,
  statusFilter,
  labelFilterMap,
  begunIds,
}: ListEntriesOptions): { sessions: readonly ListedSession[]; entries: readonly ListEntry[] } {
  const latestFirst = useMemo(
    () =>
      items
        .filter(({ hidden }) => !hidden)
        .sort((one, other) => (other.lastMessageAt || 0) - (one.lastMessageAt || 0)),
    [items],
  );
  return useMemo(() => {
    const place = { evaluateViews, labels };
    const narrowed = { evaluateViews, labels, statusFilter, labelFilterMap };
    const isInFilter = (session: ListedSession) =>
      sessionMatchesCurrentFilter(session, filter, begunIds?.includes(session.id) ? place : narrowed);
    if (query === undefined || !parts) {
      const sessions = latestFirst.filter(isInFilter);
      return { sessions, entries: sessions };
    }
    const isNarrowed =
      (filter && filter.kind !== 'allSessions') || Boolean(statusFilter?.size || labelFilterMap?.size);
    const found = parts.findSessions(latestFirst, query, matchCounts);
    const sections = parts.divideResults(found, isNarrowed ? isInFilter : undefined);
    return { sessions: [...sections.matching, ...sections.others], entries: parts.addHeaders(sections) };
  }, [
    latestFirst,
    filter,
    query,
    matchCounts,
    parts,
    evaluateViews,
    labels,
    statusFilter,
    labelFilterMap,
    begunIds,
  ]);
}
