import { isBrowserShortcut, isReload } from './browser-shortcuts.ts';

const isFrame = window !== window.top;

/**
 * Keeps the browser around the page out of sight: its menus, its shortcuts, its tabs. Runs in every frame, in the
 * shell's own JavaScript world, and acts only on what the page has not handled itself.
 */
export function guardFrame(isDeveloping: boolean): void {
  addEventListener('click', keepInWindow);
  addEventListener('auxclick', keepInWindow);
  addEventListener('dragover', keepFileOut);
  addEventListener('drop', keepFileOut);
  // The host's edit commands come as presses of no key, which are none of the page's business.
  addEventListener('keydown', (event) => event.key === '' && event.stopImmediatePropagation(), true);
  addEventListener('keydown', (event) => keepShortcut(event, isDeveloping));
  // A developer inspects elements with the browser's menu. The page has menus of its own, and must come first.
  if (!isDeveloping) {
    addEventListener('contextmenu', (event) => isOnText(event) || event.preventDefault(), isFrame);
  }
}

/** There the browser's menu copies and pastes, and knows how a word is spelled. On links and pictures, it leads out of the app. */
function isOnText(event: MouseEvent): boolean {
  const [target] = event.composedPath();
  if (!(target instanceof Element) || target.closest('a, area, img, svg, video, audio')) return false;
  if (target.matches(':read-write')) return true;
  // A press beside what is selected has taken the selection back, but on a control it leaves it.
  return getSelection()?.toString() !== '' && getComputedStyle(target).userSelect !== 'none';
}

export function keepShortcut(event: KeyboardEvent, isDeveloping: boolean): void {
  const isInRichText = event.target instanceof HTMLElement && event.target.isContentEditable;
  if (event.defaultPrevented || !isBrowserShortcut(event, isDeveloping, isInRichText)) return;
  event.preventDefault();
  // The browser would ask first whether the page may be left.
  if (isDeveloping && isReload(event)) location.reload();
}

/** The browser would open a file that is dropped where nothing takes it. */
function keepFileOut(event: DragEvent): void {
  if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return;
  event.preventDefault();
  event.dataTransfer.dropEffect = 'none';
}

/**
 * Any click on a link of a frame would lead the frame away. A middle click, and a click with some keys, would open the
 * link in a new tab or window, or save it.
 */
function keepInWindow(event: MouseEvent): void {
  const { button, ctrlKey, metaKey, shiftKey, altKey } = event;
  const leaves = button === 1 || (button === 0 && (isFrame || ctrlKey || metaKey || shiftKey || altKey));
  const address = leaves && !event.defaultPrevented && addressOfLink(event);
  if (!address) return;
  event.preventDefault();
  const [page, fragment] = address.split('#', 2);
  if (isFrame && fragment !== undefined && page === document.baseURI.split('#', 1)[0]) {
    return document.getElementById(decodeURIComponent(fragment))?.scrollIntoView();
  }
  // Pages may open no windows, but the host hears of the attempt and passes the address on.
  window.open(address);
}

/** Image maps and drawings have links too. */
function addressOfLink(event: MouseEvent): string | undefined {
  const link = event.composedPath().find((target) => target instanceof Element && target.matches('a, area'));
  if (!(link instanceof Element)) return undefined;
  const address = link.getAttribute('href') ?? link.getAttribute('xlink:href');
  return address !== null && URL.canParse(address, document.baseURI)
    ? new URL(address, document.baseURI).href
    : undefined;
}
