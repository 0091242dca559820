import { useEffect, useEffectEvent } from 'react';
import type { Session } from '#contract';
import { deleteQueuedMessage } from '../chat/waiting/queue-actions.ts';
import { stopTurn } from '../sessions/session-calls.ts';

/**
 * No list shows the session of the popover. An agent that works there when that is closed goes on by itself, until it asks
 * something: nobody would see the question, and it would wait for ever.
 */
export function useStopUnseen(
  isSeen: boolean,
  { id, isProcessing, queuedMessages }: Pick<Session, 'id' | 'isProcessing' | 'queuedMessages'>,
  isAsking: boolean,
): void {
  useEffect(() => {
    if (!isSeen && isAsking) void stopTurn(id);
  }, [isSeen, isAsking, id]);

  const stop = useEffectEvent(() => {
    // The end of a turn would begin the next one.
    for (const waiting of queuedMessages) void deleteQueuedMessage(id, waiting.id);
    if (isProcessing) void stopTurn(id);
  });
  useEffect(() => () => stop(), []);
}
