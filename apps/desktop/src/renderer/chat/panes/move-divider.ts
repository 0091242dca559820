import { MIN_PANE_SIZE } from './pane-sizes.ts';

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
