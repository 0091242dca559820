import { useCallback, useMemo, useRef } from 'react';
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
  /** As long as the pointer is there, rows stay where they are: a click would hit another one. */
  isPointedAt?: boolean;
  /** The user has begun these here. They stand in the list whatever it is narrowed by, since nobody has given them a label yet. */
  begunIds?: readonly string[];
}

const NONE: never[] = [];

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
  begunIds = NONE,
  isPointedAt = false,
}: ListEntriesOptions): { sessions: readonly ListedSession[]; entries: readonly ListEntry[] } {
  const latestFirst = useMemo(
    () =>
      items
        .filter(({ hidden }) => !hidden)
        .sort((one, other) => (other.lastMessageAt ?? 0) - (one.lastMessageAt ?? 0)),
    [items],
  );
  const isInFilter = useCallback(
    (session: ListedSession) => {
      const place = { evaluateViews, labels, waitingSessions };
      const narrowed = { ...place, statusFilter, labelFilterMap };
      return sessionMatchesCurrentFilter(session, filter, begunIds.includes(session.id) ? place : narrowed);
    },
    [filter, evaluateViews, labels, statusFilter, labelFilterMap, waitingSessions, begunIds],
  );
  const matching = useMemo(() => latestFirst.filter(isInFilter), [latestFirst, isInFilter]);
  const listed = useStillRows(matching, JSON.stringify(filter), isPointedAt && query === undefined, begunIds);
  const found = useMemo(() => {
    if (query === undefined || !parts) return undefined;
    const isNarrowed =
      (filter && filter.kind !== 'allSessions') || Boolean(statusFilter?.size || labelFilterMap?.size);
    const sections = parts.divideResults(
      parts.findSessions(latestFirst, query, matchCounts),
      isNarrowed ? isInFilter : undefined,
    );
    return { sessions: [...sections.matching, ...sections.others], entries: parts.addHeaders(sections) };
  }, [latestFirst, isInFilter, filter, query, matchCounts, parts, statusFilter, labelFilterMap]);
  return found ?? { sessions: listed, entries: listed };
}

/** Lets no row move under the pointer, unless the window goes on to another list. */
function useStillRows(
  rows: readonly ListedSession[],
  list: string | undefined,
  isPointedAt: boolean,
  begunIds: readonly string[],
): readonly ListedSession[] {
  const shown = useRef({ list, rows });
  return useMemo(() => {
    const isStill = isPointedAt && shown.current.list === list;
    shown.current = { list, rows: isStill ? keepPlaces(rows, shown.current.rows, begunIds) : rows };
    return shown.current.rows;
  }, [rows, list, isPointedAt, begunIds]);
}

/** What is new stands below all others, and above them only what the user has begun here. */
function keepPlaces(
  rows: readonly ListedSession[],
  shown: readonly ListedSession[],
  begunIds: readonly string[],
): readonly ListedSession[] {
  const places = new Map(shown.map(({ id }, place) => [id, place]));
  const findPlace = ({ id }: ListedSession) => places.get(id) ?? (begunIds.includes(id) ? -1 : shown.length);
  return rows.toSorted((one, other) => findPlace(one) - findPlace(other));
}
