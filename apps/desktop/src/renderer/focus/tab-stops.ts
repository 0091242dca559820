const CAN_HAVE_FOCUS = [
  'a[href]',
  'button:enabled',
  'input:enabled',
  'select:enabled',
  'textarea:enabled',
  'summary',
  'iframe',
  'audio[controls]',
  'video[controls]',
  '[tabindex]',
  '[contenteditable]:not([contenteditable="false"])',
  '[data-radix-scroll-area-viewport]',
].join();

/** The first control of a container that the Tab key reaches. */
export function findFirstTabStop(container: HTMLElement): HTMLElement | undefined {
  return listCandidates(container).find(isTabStop);
}

/** Where the Tab key leads from an element. After the last control of the page comes the first one. */
export function findNextTabStop(element: Element): HTMLElement | undefined {
  const candidates = listCandidates(document.body);
  // What stands in an element follows it too.
  const follows = (other: Element) =>
    element.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING;
  return candidates.find((other) => follows(other) && isTabStop(other)) ?? candidates.find(isTabStop);
}

/** The first control of a container that follows a place in it, or else the last one before that. */
export function findTabStopNear(place: Range, container: HTMLElement): HTMLElement | undefined {
  const stops = listCandidates(container).filter(isTabStop);
  return stops.find((stop) => place.comparePoint(stop, 0) > 0) ?? stops.at(-1);
}

function listCandidates(container: HTMLElement): HTMLElement[] {
  return [...container.querySelectorAll<HTMLElement>(CAN_HAVE_FOCUS)];
}

function isTabStop(element: HTMLElement): boolean {
  const isStop = element.tabIndex >= 0 || isTextToScroll(element);
  return isStop && !element.closest('[inert]') && element.checkVisibility(VISIBLE_TO_KEYS);
}

/** The browser stops by itself at what keys can only scroll. */
function isTextToScroll(element: HTMLElement): boolean {
  return (
    element.hasAttribute('data-radix-scroll-area-viewport') &&
    element.scrollHeight > element.clientHeight &&
    !findFirstTabStop(element)
  );
}

const VISIBLE_TO_KEYS = { visibilityProperty: true };
