import { useEffect, useReducer } from 'react';
import { isResponseBuffering, STREAMING_BUFFER_CONFIG } from '../turns/streaming-buffer.ts';
import type { ResponseContent } from '../turns/turn.ts';

const { MIN_BUFFER_MS, MAX_BUFFER_MS } = STREAMING_BUFFER_CONFIG;

/** Tells whether an arriving answer is still held back. Time alone can end that, when no new text comes. */
export function useIsBuffering(response?: ResponseContent): boolean {
  const [, judgeAgain] = useReducer((count: number) => count + 1, 0);
  const isBuffering = isResponseBuffering(response);
  const startTime = response?.streamStartTime;

  useEffect(() => {
    if (!isBuffering || startTime === undefined) return;
    const age = Date.now() - startTime;
    const timers = [MIN_BUFFER_MS, MAX_BUFFER_MS]
      .filter((limit) => limit >= age)
      .map((limit) => setTimeout(judgeAgain, limit - age + 1));
    return () => timers.forEach(clearTimeout);
  }, [isBuffering, startTime]);

  return isBuffering;
}
