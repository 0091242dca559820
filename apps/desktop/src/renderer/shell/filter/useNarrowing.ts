import { useRef, useState } from 'react';
import type { FilterModes } from '../../session-list/session-match.ts';
import { NOT_NARROWED, readNarrowings, writeNarrowings, type Narrowing } from './narrowing.ts';

export type ChangeModes = (change: (modes: FilterModes) => FilterModes) => void;

/**
 * By which statuses and labels a list is narrowed, and what changes that. Each list keeps its own.
 *
 * @param workspaceId stays the same while the component lives
 */
export function useNarrowing(workspaceId: string, listKey: string) {
  const [narrowings, setNarrowings] = useState(() => readNarrowings(workspaceId));
  const shown = narrowings[listKey] ?? NOT_NARROWED;
  /** Both sides may change before the next drawing. */
  const latest = useRef(narrowings);
  const changeSide =
    (side: keyof Narrowing): ChangeModes =>
    (change) => {
      const own = latest.current[listKey] ?? NOT_NARROWED;
      latest.current = { ...latest.current, [listKey]: { ...own, [side]: change(own[side]) } };
      setNarrowings(latest.current);
      writeNarrowings(workspaceId, latest.current);
    };
  return {
    statusFilter: shown.statuses,
    labelFilter: shown.labels,
    changeStatusFilter: changeSide('statuses'),
    changeLabelFilter: changeSide('labels'),
  };
}
