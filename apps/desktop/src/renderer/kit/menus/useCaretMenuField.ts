import { useEffect, useEffectEvent, useLayoutEffect, useRef, type RefObject } from 'react';

interface CaretMenuFieldOptions {
  menu: RefObject<HTMLElement | null>;
  /** Of the element that holds the rows, if there are any. */
  listId?: string;
  /** Of the row that Enter would take, or an arrow key has reached. */
  markedId?: string;
  /** The user has gone on to something else. */
  onLeave: () => void;
}

/**
 * Ties a menu to the field in which the user types, which is the one that has the focus when the menu opens. A screen
 * reader hears there which row is marked. The field itself knows nothing of it.
 */
export function useCaretMenuField({ menu, listId, markedId, onLeave }: CaretMenuFieldOptions) {
  const field = useRef<HTMLElement>(null);
  const isComposing = useRef(false);
  useLayoutEffect(() => {
    const focused = document.activeElement;
    const isField = focused instanceof HTMLElement && focused.matches('input, textarea, [contenteditable]');
    field.current = isField ? focused : null;
    return () => describeMenu(field.current, undefined, undefined);
  }, []);
  useLayoutEffect(() => describeMenu(field.current, listId, markedId), [listId, markedId]);

  const leave = useEffectEvent(({ type, target }: Event) => {
    const isInMenu = target instanceof Node && menu.current?.contains(target);
    // The field also gets the focus back when the user returns to the window.
    if (!isInMenu && (type === 'pointerdown' || target !== field.current)) onLeave();
  });
  useEffect(() => {
    const handle = (event: Event) => leave(event);
    const followComposition = ({ type }: Event) => void (isComposing.current = type !== 'compositionend');
    document.addEventListener('compositionupdate', followComposition);
    document.addEventListener('compositionend', followComposition);
    document.addEventListener('pointerdown', handle);
    document.addEventListener('focusin', handle);
    return () => {
      document.removeEventListener('compositionupdate', followComposition);
      document.removeEventListener('compositionend', followComposition);
      document.removeEventListener('pointerdown', handle);
      document.removeEventListener('focusin', handle);
    };
  }, []);

  return {
    /** In Korean, the last letter waits for the next one. It belongs to what has opened the menu. */
    finishComposition(): void {
      if (!isComposing.current) return;
      field.current?.blur();
      field.current?.focus();
    },
  };
}

/** A text field has no "aria-expanded": that it controls a list says the same. */
function describeMenu(field: Element | null, listId: string | undefined, markedId: string | undefined): void {
  const attributes = {
    'aria-haspopup': listId && 'listbox',
    'aria-controls': listId,
    'aria-activedescendant': markedId,
  };
  for (const [name, value] of Object.entries(attributes)) {
    if (value) field?.setAttribute(name, value);
    else field?.removeAttribute(name);
  }
}
