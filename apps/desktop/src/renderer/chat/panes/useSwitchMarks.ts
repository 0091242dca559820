import { useEffect, useLayoutEffect } from 'react';
import { endSessionSwitch, markSessionSwitch } from '../../sessions/session-switch-perf.ts';

/** Notes how far a chat has come that the user has chosen, for whoever measures how long that takes. */
export function useSwitchMarks(sessionId: string, isThere: boolean, isLoaded: boolean): void {
  const isReady = isThere && isLoaded;
  useLayoutEffect(() => markSessionSwitch(sessionId, 'panel.mounted'), [sessionId]);
  useLayoutEffect(() => {
    if (isThere) markSessionSwitch(sessionId, 'session.loaded');
  }, [sessionId, isThere]);
  useLayoutEffect(() => {
    if (isReady) markSessionSwitch(sessionId, 'data.ready');
  }, [sessionId, isReady]);
  useEffect(() => {
    if (!isThere) return;
    const frame = requestAnimationFrame(() => endSessionSwitch(sessionId));
    return () => cancelAnimationFrame(frame);
  }, [sessionId, isThere]);
}
