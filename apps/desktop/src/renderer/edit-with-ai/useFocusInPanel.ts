import { useEffect, useEffectEvent, type RefObject } from 'react';

/** The field gives way to the agent and comes back. The keyboard stays in the panel meanwhile, unless the user has left it. */
export function useFocusInPanel(
  panel: RefObject<HTMLElement | null>,
  isOpen: boolean,
  isBusy: boolean,
  focusField: () => void,
): void {
  const keepFocus = useEffectEvent(() => {
    const { activeElement } = document;
    if (!isOpen || (activeElement !== document.body && activeElement !== panel.current)) return;
    if (isBusy) panel.current?.focus();
    else focusField();
  });
  useEffect(() => keepFocus(), [isBusy]);
}
