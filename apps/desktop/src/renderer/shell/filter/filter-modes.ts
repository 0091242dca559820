import type { FilterMode, FilterModes } from '../../session-list/session-match.ts';

// What the menu does to the statuses or labels by which a list is narrowed.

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
