import { useSetAtom } from 'jotai';
import { useMemo, useState } from 'react';
import { get, KEYS, set } from '../../environment/local-storage.ts';
import type { FilterMode, FilterModes } from '../../session-list/session-match.ts';
import { begunSessionsAtom } from '../../sessions/sessions.ts';

/** A status or a label. */
interface Entry {
  id: string;
  children?: readonly Entry[];
}

/** What there is to choose from. The window hears of it shortly after its first view. */
interface Choices {
  sessionStatuses?: readonly Entry[];
  labels?: readonly Entry[];
}

/** As storage holds them for each list, by the name that `getListKey` gives. */
interface KeptModes {
  statuses: Record<string, FilterMode>;
  labels: Record<string, FilterMode>;
}

export type Narrowing = ReturnType<typeof useNarrowing>;

/**
 * By which statuses and labels a list is narrowed beside its filter, and what changes that. Each list keeps its own.
 *
 * @param workspaceId stays the same while the component lives
 */
export function useNarrowing(
  workspaceId: string,
  listKey: string,
  { sessionStatuses, labels }: Choices = {},
) {
  const [allKept, setAllKept] = useState(() => readAll(workspaceId));
  const kept = allKept[listKey];
  const setBegunIds = useSetAtom(begunSessionsAtom);
  const narrowing = useMemo(() => {
    const modes = { statuses: toModes(kept?.statuses), labels: toModes(kept?.labels) };
    // No workspace is without statuses: they are not known yet.
    const statusFilter = spread(modes.statuses, sessionStatuses?.length ? sessionStatuses : undefined);
    const labelFilterMap = spread(modes.labels, labels);
    const isNarrowed = statusFilter.size + labelFilterMap.size > 0;
    return { modes, listed: isNarrowed ? { statusFilter, labelFilterMap } : undefined };
  }, [kept, sessionStatuses, labels]);
  return {
    /** What the user has chosen. */
    modes: narrowing.modes,
    /** What the list goes by. There is none while nothing narrows it. */
    listed: narrowing.listed,
    /** Without anything, the list is whole again. */
    choose(next?: KeptModes): void {
      setAllKept({ ...allKept, [listKey]: next });
      setBegunIds([]);
      // Another window may have narrowed other lists.
      set(KEYS.viewFilters, { ...readAll(workspaceId), [listKey]: next }, workspaceId);
    },
  };
}

const readAll = (workspaceId: string) =>
  get<Record<string, KeptModes | undefined> | null>(KEYS.viewFilters, null, workspaceId) ?? {};

const toModes = (kept: Record<string, FilterMode> | undefined): FilterModes =>
  new Map(Object.entries(kept ?? {}));

/** A label stands for those below it that have no mode of their own. What is gone narrows nothing any more. */
function spread(modes: FilterModes, entries: readonly Entry[] | undefined): FilterModes {
  const list = (below: readonly Entry[], inherited?: FilterMode): [string, FilterMode][] =>
    below.flatMap(({ id, children = [] }) => {
      const mode = modes.get(id) ?? inherited;
      return [...(mode ? [[id, mode] as [string, FilterMode]] : []), ...list(children, mode)];
    });
  return entries ? new Map(list(entries)) : modes;
}
