import { useRef, type FocusEvent } from 'react';

/**
 * Handlers for the content of a dialog, which give the focus back to what had it before. The primitive does so only for
 * a trigger of its own, which few dialogs have.
 */
export function useFocusReturn() {
  const opener = useRef(document.activeElement);
  return {
    onBlur({ currentTarget, relatedTarget }: FocusEvent) {
      // A menu whose item opened the dialog closes a little later, and hands the focus to what opened the menu.
      if (!opener.current?.isConnected && !currentTarget.contains(relatedTarget))
        opener.current = relatedTarget;
    },
    onCloseAutoFocus(event: Event) {
      event.preventDefault();
      if (opener.current instanceof HTMLElement) opener.current.focus();
    },
  };
}
