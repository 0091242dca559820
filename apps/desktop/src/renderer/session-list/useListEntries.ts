import { useMemo, useRef } from 'react';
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
  /** As long as the pointer is there, a chat with news stays where it is: a click would hit another one. */
  isPointedAt?: boolean;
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
  waitingSessions,
  begunIds,
  isPointedAt = false,
}: ListEntriesOptions): { sessions: readonly ListedSession[]; entries: readonly ListEntry[] } {
  const latestFirst = useLatestFirst(items, isPointedAt && query === undefined);
  return useMemo(() => {
    const place = { evaluateViews, labels, waitingSessions };
    const narrowed = { ...place, statusFilter, labelFilterMap };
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
    waitingSessions,
    begunIds,
  ]);
}

/** @param keepsOrder lets no session move that is listed already */
function useLatestFirst(items: readonly ListedSession[], keepsOrder: boolean): readonly ListedSession[] {
  const order = useRef({ before: items, times: new Map<string, number>() });
  if (!keepsOrder && order.current.before !== items) order.current = { before: items, times: new Map() };
  const { before, times } = order.current;
  return useMemo(() => {
    // Each one stands where it stood first.
    const listed = before === items ? [] : [...before, ...items];
    for (const { id, lastMessageAt = 0 } of listed) if (!times.has(id)) times.set(id, lastMessageAt);
    const timeOf = ({ id, lastMessageAt = 0 }: ListedSession) => times.get(id) ?? lastMessageAt;
    return items.filter(({ hidden }) => !hidden).sort((one, other) => timeOf(other) - timeOf(one));
  }, [items, before, times]);
}
