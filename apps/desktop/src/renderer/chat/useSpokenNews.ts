import { useEffect, useRef, type RefObject } from 'react';
import { nextPaint } from '../environment/next-paint.ts';

declare global {
  interface Document {
    /** Older browsers lack it, and say nothing. */
    ariaNotify?: (text: string) => void;
  }
}

/**
 * Has screen readers say what the agent has done and said, once, when it comes to rest. The log itself is silent: they would
 * begin anew with each word that arrives, and read every chat that is opened.
 *
 * @param viewportRef what the log scrolls in
 */
export function useSpokenNews(viewportRef: RefObject<HTMLElement | null>, isWorking: boolean): void {
  const wasWorking = useRef(isWorking);
  useEffect(() => {
    const hasStopped = wasWorking.current && !isWorking;
    wasWorking.current = isWorking;
    if (hasStopped) void nextPaint().then(() => document.ariaNotify?.(readNews(viewportRef.current)));
  }, [isWorking, viewportRef]);
}

/** Gives what stands after the last word of the user. */
function readNews(log: HTMLElement | null): string {
  const turns = [...(log?.querySelectorAll<HTMLElement>('[data-turn]') ?? [])];
  const last = turns.findLastIndex(({ dataset }) => dataset.turn === 'user');
  return turns
    .slice(last + 1)
    .map(({ innerText }) => innerText)
    .join('\n');
}
