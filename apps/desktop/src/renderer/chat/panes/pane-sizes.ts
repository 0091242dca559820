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

/**
 * Moves the line after a pane by so many percent of the row. The pane towards which it moves gives way, and the ones behind
 * it when that has become as narrow as can be.
 */
export function moveDivider(
  sizes: readonly number[],
  position: number,
  delta: number,
  least = MIN_PANE_SIZE,
): number[] {
  const moved = [...sizes];
  const isToTheRight = delta > 0;
  const panes = [...sizes.keys()];
  const giving = isToTheRight ? panes.slice(position + 1) : panes.slice(0, position + 1).toReversed();
  let wanted = Math.abs(delta);
  for (const index of giving) {
    const given = Math.min(wanted, Math.max(0, (moved[index] ?? 0) - least));
    moved[index] = (moved[index] ?? 0) - given;
    wanted -= given;
  }
  const gaining = isToTheRight ? position : position + 1;
  moved[gaining] = (moved[gaining] ?? 0) + Math.abs(delta) - wanted;
  return moved;
}

function sum(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0);
}
