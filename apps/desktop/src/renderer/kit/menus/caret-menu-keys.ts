/** Gives what the menu does on a key press, if anything. */
type FindAction = (event: KeyboardEvent) => (() => void) | undefined;

const openMenus = new Set<FindAction>();

/**
 * Whether a menu at the caret acts on this key press. Its keys come from the field in which the user types, whose own
 * handler asks this first, and then leaves the event as it is.
 */
export function isCaretMenuKey(event: KeyboardEvent): boolean {
  return [...openMenus].some((findAction) => findAction(event) !== undefined);
}

/** Acts on keys behind all handlers of the field. The result ends it. */
export function listenToCaretMenuKeys(findAction: FindAction, close: () => void): () => void {
  const handleKey = (event: KeyboardEvent) => {
    const act = event.defaultPrevented ? undefined : findAction(event);
    if (act) {
      event.preventDefault();
      act();
    } else if (event.key === 'Enter' && !event.isComposing) {
      // The message is sent, or goes on in another line.
      close();
    }
  };
  openMenus.add(findAction);
  document.addEventListener('keydown', handleKey);
  return () => {
    openMenus.delete(findAction);
    document.removeEventListener('keydown', handleKey);
  };
}
