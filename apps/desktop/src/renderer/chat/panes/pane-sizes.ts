import { normalizePaneSizes } from '../../selection/multi-select.ts';

/** In percent of the row: narrower than this, nobody can read or write in a pane. */
export const MIN_PANE_SIZE = 18;
/** In pixels: with less, the composer would hide its buttons. A row without room for that scrolls. */
export const MIN_PANE_WIDTH = 240;

/** Gives the widths with which panes are laid out. What a narrow one lacks, the others give in proportion to their room. */
export function layOutPanes(panes: readonly string[], sizes: readonly number[]): number[] {
  const wanted = normalizePaneSizes(panes, sizes);
  const least = Math.min(MIN_PANE_SIZE, 100 / panes.length);
  const missing = sum(wanted.map((size) => Math.max(0, least - size)));
  if (missing === 0) return wanted;
  const room = sum(wanted.map((size) => Math.max(0, size - least)));
  return wanted.map((size) => (size < least ? least : size - (missing * (size - least)) / room));
}

function sum(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0);
}
