import { useEffect } from 'react';
import { useModalRegistry } from '../kit/dialogs/ModalContext.tsx';

/** Answers the host when the user asks to close the window: an open dialog goes first, then the window. */
export function useWindowCloseHandler(): void {
  const { closeTopModal } = useModalRegistry();
  useEffect(
    () =>
      window.windowBridge.onCloseRequested(() => {
        if (!closeTopModal()) void window.windowBridge.confirmCloseWindow();
      }),
    [closeTopModal],
  );
}
