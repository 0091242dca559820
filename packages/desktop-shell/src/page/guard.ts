import { isBrowserShortcut, isReload } from './browser-shortcuts.ts';

/**
 * Keeps the browser around the page out of sight: its menus, its shortcuts, its tabs. Runs in every frame, in the
 * shell's own JavaScript world, and acts only on what the page has not handled itself.
 */
export function guardFrame(isDeveloping: boolean): void {
  addEventListener('click', keepInWindow);
  addEventListener('auxclick', keepInWindow);
  // The host's edit commands come as presses of no key, which are none of the page's business.
  addEventListener('keydown', (event) => event.key === '' && event.stopImmediatePropagation(), true);
  addEventListener('keydown', (event) => keepShortcut(event, isDeveloping));
  // A developer inspects elements with the browser's menu.
  if (!isDeveloping) addEventListener('contextmenu', (event) => event.preventDefault());
}

export function keepShortcut(event: KeyboardEvent, isDeveloping: boolean): void {
  const isInRichText = event.target instanceof HTMLElement && event.target.isContentEditable;
  if (event.defaultPrevented || !isBrowserShortcut(event, isDeveloping, isInRichText)) return;
  event.preventDefault();
  // The browser would ask first whether the page may be left.
  if (isDeveloping && isReload(event)) location.reload();
}

/** A middle click, and a click with some keys, would open a link in a new tab or window. */
function keepInWindow(event: MouseEvent): void {
  const opensTab = event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey;
  const link = event.composedPath().find((target) => target instanceof HTMLAnchorElement && target.href);
  if (event.defaultPrevented || !opensTab || !(link instanceof HTMLAnchorElement)) return;
  event.preventDefault();
  // Pages may open no windows, but the host hears of the attempt and passes the address on.
  window.open(link.href);
}
