import { get, KEYS, set } from '../../environment/local-storage.ts';
import type { FilterMode, FilterModes } from '../../session-list/session-match.ts';

// By what each list is narrowed beside its filter, by the name that `getViewKey` gives.

export interface ViewFilters {
  statuses: FilterModes;
  labels: FilterModes;
}

export type ViewFiltersMap = Readonly<Record<string, ViewFilters>>;

export const NO_FILTERS: ViewFilters = { statuses: new Map(), labels: new Map() };

/** Begins with what older versions have kept for all workspaces together. */
export function readViewFilters(workspaceId: string): ViewFiltersMap {
  const own = toViewFilters(get<unknown>(KEYS.viewFilters, null, workspaceId));
  if (own) return own;
  const older = toViewFilters(get<unknown>(KEYS.viewFilters, null)) ?? {};
  const statuses = toModes(get<unknown>(KEYS.listFilter, []));
  const labels = toModes(get<unknown>(KEYS.labelFilter, []));
  const isNarrowed = statuses.size + labels.size > 0;
  return older.allSessions || !isNarrowed ? older : { ...older, allSessions: { statuses, labels } };
}

export function writeViewFilters(workspaceId: string, filters: ViewFiltersMap): void {
  const entries = Object.entries(filters).map(([viewKey, { statuses, labels }]) => [
    viewKey,
    { statuses: Object.fromEntries(statuses), labels: Object.fromEntries(labels) },
  ]);
  set(KEYS.viewFilters, Object.fromEntries(entries), workspaceId);
}

function toViewFilters(stored: unknown): ViewFiltersMap | undefined {
  if (!isRecord(stored)) return undefined;
  const entries = Object.entries(stored).filter((entry): entry is [string, Record<string, unknown>] =>
    isRecord(entry[1]),
  );
  return Object.fromEntries(
    entries.map(([viewKey, { statuses, labels }]) => [
      viewKey,
      { statuses: toModes(statuses), labels: toModes(labels) },
    ]),
  );
}

/** A list of ids is the older form: each of them is included. */
function toModes(stored: unknown): FilterModes {
  if (Array.isArray(stored)) {
    return new Map(stored.filter((id) => typeof id === 'string').map((id) => [id, 'include']));
  }
  const entries = isRecord(stored) ? Object.entries(stored) : [];
  return new Map(entries.filter((entry): entry is [string, FilterMode] => isMode(entry[1])));
}

const isMode = (value: unknown) => value === 'include' || value === 'exclude';
const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
