import { useMemo } from 'react';
import type { SessionFilter } from '#contract/navigation-state';
import type { ListedSession } from './listed-sessions.ts';
import { divideResults, findSessions, type SearchSections } from './search-results.ts';
import { sessionMatchesCurrentFilter, type FilterMatchOptions } from './session-match.ts';
import type { ListEntry } from './SessionRows.tsx';

interface ListEntriesOptions extends FilterMatchOptions<ListedSession> {
  items: readonly ListedSession[];
  filter: SessionFilter | undefined;
  /** None while nothing is searched for. */
  query: string | undefined;
  matchCounts: ReadonlyMap<string, number>;
}

/** What the list shows, in its order: the sessions alone, and with the headers between them. */
export function useListEntries({
  items,
  filter,
  query,
  matchCounts,
  evaluateViews,
  labels,
  statusFilter,
  labelFilterMap,
}: ListEntriesOptions): { sessions: readonly ListedSession[]; entries: readonly ListEntry[] } {
  const latestFirst = useMemo(
    () =>
      items
        .filter(({ hidden }) => !hidden)
        .sort((one, other) => (other.lastMessageAt || 0) - (one.lastMessageAt || 0)),
    [items],
  );
  return useMemo(() => {
    const options = { evaluateViews, labels, statusFilter, labelFilterMap };
    const isInFilter = (session: ListedSession) => sessionMatchesCurrentFilter(session, filter, options);
    if (query === undefined) {
      const sessions = latestFirst.filter(isInFilter);
      return { sessions, entries: sessions };
    }
    const isNarrowed =
      (filter && filter.kind !== 'allSessions') || Boolean(statusFilter?.size || labelFilterMap?.size);
    const found = findSessions(latestFirst, query, matchCounts);
    const sections = divideResults(found, isNarrowed ? isInFilter : undefined);
    return { sessions: [...sections.matching, ...sections.others], entries: addHeaders(sections) };
  }, [latestFirst, filter, query, matchCounts, evaluateViews, labels, statusFilter, labelFilterMap]);
}

function addHeaders({ matching, others }: SearchSections): ListEntry[] {
  const first = { label: 'results in current view', count: matching.length };
  const none = others.length > 0 ? [{ label: 'No results in current filter' }] : [];
  return [
    ...(matching.length > 0 ? [first, ...matching] : none),
    ...(others.length > 0 ? [{ label: 'Other Conversations' }, ...others] : []),
  ];
}
