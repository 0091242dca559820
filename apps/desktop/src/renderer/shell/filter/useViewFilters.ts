import { useState } from 'react';
import type { FilterModes } from '../../session-list/session-match.ts';
import { NO_FILTERS, readViewFilters, writeViewFilters, type ViewFilters } from './view-filters.ts';

export type ChangeModes = (change: (modes: FilterModes) => FilterModes) => void;

/**
 * By which statuses and labels a list is narrowed, and what changes that. Each list keeps its own.
 *
 * @param workspaceId stays the same while the component lives
 */
export function useViewFilters(workspaceId: string, viewKey: string) {
  const [filters, setFilters] = useState(() => readViewFilters(workspaceId));
  const shown = filters[viewKey] ?? NO_FILTERS;
  const changeSide =
    (side: keyof ViewFilters): ChangeModes =>
    (change) => {
      const next = { ...filters, [viewKey]: { ...shown, [side]: change(shown[side]) } };
      setFilters(next);
      writeViewFilters(workspaceId, next);
    };
  return {
    statusFilter: shown.statuses,
    labelFilter: shown.labels,
    changeStatusFilter: changeSide('statuses'),
    changeLabelFilter: changeSide('labels'),
  };
}
