import { keepShortcut } from './guard.ts';

let taker: ((event: KeyboardEvent) => void) | undefined;

/**
 * Lets a dialog of the shell have the keys to itself. Pages often listen on the window, before anything else, so
 * these listeners have to be there before the page's scripts.
 */
export function watchKeys(isDeveloping: boolean): void {
  for (const type of ['keydown', 'keypress', 'keyup'] as const) {
    const listener = (event: KeyboardEvent) => {
      // What a script made up is no key, and stays with the page.
      if (!taker || !event.isTrusted) return;
      event.stopImmediatePropagation();
      if (type !== 'keydown') return;
      taker(event);
      keepShortcut(event, isDeveloping);
    };
    addEventListener(type, listener, { capture: true });
  }
}

/** From now on every key goes to this listener and none to the page, until it is called without one. */
export function takeKeys(listener?: (event: KeyboardEvent) => void): void {
  taker = listener;
}
