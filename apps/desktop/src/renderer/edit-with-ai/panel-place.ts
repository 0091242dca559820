export interface Point {
  x: number;
  y: number;
}

interface Size {
  width: number;
  height: number;
}

/** What stays free at each edge of the window. At the top, that is its header. */
const FREE = { left: 20, top: 50, right: 20, bottom: 20 };

/**
 * Gives how far a panel may move on its way by an offset. One that is larger than the window keeps its upper left corner there.
 * @param start where the panel is without an offset
 */
export function keepInWindow(
  offset: Point,
  start: Size & { left: number; top: number },
  window: Size,
): Point {
  const right = window.width - FREE.right - start.width - start.left;
  const bottom = window.height - FREE.bottom - start.height - start.top;
  return {
    x: Math.max(FREE.left - start.left, Math.min(right, offset.x)),
    y: Math.max(FREE.top - start.top, Math.min(bottom, offset.y)),
  };
}
