import { useEffect, useRef, useState, type RefObject } from 'react';
import { nextPaint } from '../environment/next-paint.ts';

interface SpokenNewsProps {
  /** What the log scrolls in. */
  viewportRef: RefObject<HTMLElement | null>;
  isWorking: boolean;
}

/** Long enough for any screen reader to take it. Whoever reads the page line by line would find everything twice. */
const KEPT_MS = 5000;

/**
 * Has screen readers say what the agent has done and said, once, when it comes to rest. The log itself is silent: they would
 * begin anew with each word that arrives, and read every chat that is opened.
 */
export function SpokenNews({ viewportRef, isWorking }: SpokenNewsProps) {
  const [news, setNews] = useState('');
  const wasWorking = useRef(isWorking);
  useEffect(() => {
    const hasStopped = wasWorking.current && !isWorking;
    wasWorking.current = isWorking;
    if (!hasStopped) return;
    void nextPaint().then(() => setNews(readNews(viewportRef.current)));
  }, [isWorking, viewportRef]);
  useEffect(() => {
    const timer = setTimeout(() => setNews(''), KEPT_MS);
    return () => clearTimeout(timer);
  }, [news]);
  return (
    <p aria-live="polite" className="sr-only top-0">
      {news}
    </p>
  );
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
