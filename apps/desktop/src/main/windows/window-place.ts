import type { Bounds } from '@zentrove/desktop-shell';

/** Where a window opens, and how large: as it was left, or in the usual size. */
export function placeOf({ focused = false, bounds }: { focused?: boolean; bounds?: Bounds } = {}) {
  return { ...(focused ? { width: 900, height: 700 } : { width: 1400, height: 900 }), ...bounds };
}

/** So much of a window must show, in pixels, that a person sees it and can take hold of it. */
const GRIP = { width: 100, height: 40 };

/**
 * Gives another place for a window that lies off every screen, as after one was unplugged: in the middle of the first
 * one. Gives nothing for a window that can be seen.
 */
export function findPlaceInSight(window: Bounds, screens: Bounds[]): Bounds | undefined {
  const [main] = screens;
  if (!main || screens.some((screen) => shows(screen, window))) return undefined;
  const width = Math.min(window.width, main.width);
  const height = Math.min(window.height, main.height);
  return {
    x: main.x + Math.round((main.width - width) / 2),
    y: main.y + Math.round((main.height - height) / 2),
    width,
    height,
  };
}

function shows(screen: Bounds, window: Bounds): boolean {
  const overlap = (place: 'x' | 'y', size: 'width' | 'height') =>
    Math.min(screen[place] + screen[size], window[place] + window[size]) -
    Math.max(screen[place], window[place]);
  // A window is held by its upper edge.
  const hasTop = window.y + GRIP.height > screen.y;
  return hasTop && overlap('x', 'width') >= GRIP.width && overlap('y', 'height') >= GRIP.height;
}
