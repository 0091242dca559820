import { useEffect } from 'react';
import { useAppShellContext } from '../shell-context/AppShellContext.tsx';

/** The chat in which the user works tells by itself that he looks at it. Here the host hears that he looks at none. */
export function useViewedPlace(sessionId: string | undefined): void {
  const { onClearActiveViewingSession } = useAppShellContext();
  useEffect(() => {
    if (!sessionId) onClearActiveViewingSession();
  }, [sessionId, onClearActiveViewingSession]);
}
