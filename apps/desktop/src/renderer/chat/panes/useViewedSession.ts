import { useEffect, useState } from 'react';
import { useAppShellContext } from '../../shell-context/AppShellContext.tsx';

/**
 * Tells the host that the user looks at a session, which makes it read, and again whenever he comes back to the window. Whether
 * an answer that comes later is read, the host decides: it knows which window has the focus.
 *
 * @param sessionId none for a pane that is not the active one, or has nothing to show
 */
export function useViewedSession(sessionId: string | undefined): void {
  const { onSetActiveViewingSession } = useAppShellContext();
  const isWindowFocused = useIsWindowFocused();
  useEffect(() => {
    if (sessionId !== undefined && isWindowFocused) onSetActiveViewingSession(sessionId);
  }, [sessionId, isWindowFocused, onSetActiveViewingSession]);
}

function useIsWindowFocused(): boolean {
  const [isFocused, setIsFocused] = useState(true);
  useEffect(() => {
    const { getWindowFocusState, onWindowFocusChange } = window.windowBridge;
    let isTold = false;
    getWindowFocusState().then(
      (answer) => isTold || setIsFocused(answer),
      (error: unknown) => console.error('Failed to ask for the focus:', error),
    );
    return onWindowFocusChange((value) => {
      isTold = true;
      setIsFocused(value);
    });
  }, []);
  return isFocused;
}
