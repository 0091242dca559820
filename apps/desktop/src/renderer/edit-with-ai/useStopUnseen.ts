import { useEffect } from 'react';
import { stopTurn } from '../sessions/session-calls.ts';

/**
 * No list shows the session of the popover. An agent that works there when that is closed goes on by itself, until it asks
 * something: nobody would see the question, and it would wait for ever.
 */
export function useStopUnseen(isSeen: boolean, sessionId: string, isAsking: boolean): void {
  useEffect(() => {
    if (!isSeen && isAsking) void stopTurn(sessionId);
  }, [isSeen, isAsking, sessionId]);
}
