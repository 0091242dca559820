import { useLayoutEffect, useRef, type FocusEvent } from 'react';

/**
 * Handlers for the content of a dialog, which give the focus back to what had it before. The primitive does so only for
 * a trigger of its own, which few dialogs have.
 */
export function useFocusReturn() {
  const opener = useRef(document.activeElement);
  const hasOpener = () => opener.current !== document.body && opener.current?.isConnected;
  const leftField = useRef<{ field: TextField; selection: [number, number] }>(undefined);
  useLayoutEffect(() => {
    // The item of a menu that closed in the same moment, and has handed the focus on already.
    if (!hasOpener()) opener.current = document.activeElement;
  }, []);
  return {
    onBlur({ target, currentTarget, relatedTarget }: FocusEvent) {
      if (!relatedTarget || currentTarget.contains(relatedTarget)) return;
      // What closed in the moment in which this opened, a menu or another dialog, hands the focus back a little later.
      if (!hasOpener()) opener.current = relatedTarget;
      leftField.current = isTextField(target)
        ? { field: target, selection: [target.selectionStart ?? 0, target.selectionEnd ?? 0] }
        : undefined;
    },
    /** The dialog takes the focus back and selects the whole field, whose text the next letter would replace. */
    onFocus({ target, relatedTarget, currentTarget }: FocusEvent) {
      // Such a menu may also have handed it back before anything in here had it.
      const isFromOutside = relatedTarget && !currentTarget.contains(relatedTarget);
      if (isFromOutside && !hasOpener()) opener.current = relatedTarget;
      const left = leftField.current;
      leftField.current = undefined;
      if (left?.field === target) queueMicrotask(() => left.field.setSelectionRange(...left.selection));
    },
    onCloseAutoFocus(event: Event) {
      event.preventDefault();
      // While the dialog fades out, the user may have begun to type elsewhere. Another dialog counts on the focus.
      const focused = document.activeElement;
      const isElsewhere = focused !== document.body && !focused?.closest('[role=dialog], [role=alertdialog]');
      if (!isElsewhere && opener.current instanceof HTMLElement) opener.current.focus();
    },
  };
}

/** For what gives the focus back at the end of its fading: the user may have gone on to another field by then. */
export function leaveNewFocus(event: Event): void {
  if (document.activeElement !== document.body) event.preventDefault();
}

type TextField = HTMLInputElement | HTMLTextAreaElement;

/** Some fields, such as those for numbers, know no selection. */
function isTextField(element: Element): element is TextField {
  return (
    (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement) &&
    element.selectionStart !== null
  );
}
