import { isRecord } from '@zentrove/core/json/is-record';
import { get, KEYS, set } from '../../environment/local-storage.ts';
import type { FilterMode, FilterModes } from '../../session-list/session-match.ts';

// By what each list is narrowed beside its filter, by the name that `getListKey` gives.

export interface Narrowing {
  statuses: FilterModes;
  labels: FilterModes;
}

export type Narrowings = Readonly<Record<string, Narrowing>>;

export const NOT_NARROWED: Narrowing = { statuses: new Map(), labels: new Map() };

/** Begins with what older versions have kept for all workspaces together. */
export function readNarrowings(workspaceId: string): Narrowings {
  const own = toNarrowings(get<unknown>(KEYS.viewFilters, null, workspaceId));
  if (own) return own;
  const older = toNarrowings(get<unknown>(KEYS.viewFilters, null)) ?? {};
  const statuses = toModes(get<unknown>(KEYS.listFilter, []));
  const labels = toModes(get<unknown>(KEYS.labelFilter, []));
  const isNarrowed = statuses.size + labels.size > 0;
  return older.allSessions || !isNarrowed ? older : { ...older, allSessions: { statuses, labels } };
}

export function writeNarrowings(workspaceId: string, narrowings: Narrowings): void {
  const entries = Object.entries(narrowings).map(([listKey, { statuses, labels }]) => [
    listKey,
    { statuses: Object.fromEntries(statuses), labels: Object.fromEntries(labels) },
  ]);
  set(KEYS.viewFilters, Object.fromEntries(entries), workspaceId);
}

function toNarrowings(stored: unknown): Narrowings | undefined {
  if (!isRecord(stored)) return undefined;
  const entries = Object.entries(stored).filter((entry): entry is [string, Record<string, unknown>] =>
    isRecord(entry[1]),
  );
  return Object.fromEntries(
    entries.map(([listKey, { statuses, labels }]) => [
      listKey,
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
