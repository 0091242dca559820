/** In which the user has written last. "Cut" means what is selected there, and not the menu that has the focus. */
let lastField: HTMLElement | undefined;

/** Gives the function that ends this. */
export function followTextFields(): () => void {
  const note = (element: EventTarget | null) => {
    if (element instanceof HTMLElement && element.matches(':read-write')) lastField = element;
  };
  const noteFocus = ({ target }: FocusEvent) => note(target);
  note(document.activeElement);
  document.addEventListener('focusin', noteFocus);
  return () => document.removeEventListener('focusin', noteFocus);
}

/** Does nothing while text elsewhere is selected: then the user means that. */
export function returnToTextField(): void {
  const selection = document.getSelection();
  const selected = selection?.isCollapsed === false ? selection.getRangeAt(0).cloneRange() : undefined;
  if (!lastField || (selected && !lastField.contains(selected.commonAncestorContainer))) return;
  lastField.focus();
  // The composer only knows its caret.
  if (!selected) return;
  selection?.removeAllRanges();
  selection?.addRange(selected);
}
