import type { FilterMode, FilterModes } from '../../session-list/session-match.ts';
import type { Narrowing } from './useNarrowing.ts';

// What the menu does to the statuses or labels by which a list is narrowed.

export type ChangeModes = (change: (modes: FilterModes) => FilterModes) => void;

/** Gives what changes the statuses, or the labels, and keeps the others. */
export const changeSide =
  ({ modes, choose }: Narrowing, side: keyof Narrowing['modes']): ChangeModes =>
  (change) => {
    const next = { ...modes, [side]: change(modes[side]) };
    choose({ statuses: Object.fromEntries(next.statuses), labels: Object.fromEntries(next.labels) });
  };

/** Takes an entry out, or adds it as one that is included. */
export const toggleMode = (id: string) => (modes: FilterModes) =>
  setMode(id, modes.has(id) ? undefined : 'include')(modes);

/** Without a mode, the entry goes. */
export const setMode = (id: string, mode: FilterMode | undefined) => (modes: FilterModes) => {
  const next = new Map(modes);
  if (mode) next.set(id, mode);
  else next.delete(id);
  return next;
};
