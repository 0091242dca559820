import { useEffect, useLayoutEffect, useRef, useState, type RefObject } from 'react';

const TURNS_PER_PAGE = 20;
/** Whoever is this close to the top, in pixels, wants to see more. */
const NEAR_TOP = 100;
/** Whoever is further than this from the end, in pixels, has scrolled up. */
const NEAR_END = 24;

/** Gives how many turns to draw, from the end. Older ones join while the user scrolls up, and what he reads stays put. */
export function useOlderTurns(viewportRef: RefObject<HTMLElement | null>, total: number): number {
  const [count, setCount] = useState(TURNS_PER_PAGE);
  const heightBefore = useRef<number>(undefined);
  const [isAtEnd, setIsAtEnd] = useState(true);
  const [knownTotal, setKnownTotal] = useState(total);
  const hasMore = count < total;

  if (knownTotal !== total) {
    setKnownTotal(total);
    // Whoever reads further up may read the oldest turn, which would make room for a new one.
    if (!isAtEnd) setCount(Math.max(count + total - knownTotal, TURNS_PER_PAGE));
  }

  useEffect(() => {
    const viewport = viewportRef.current;
    if (!viewport) return;
    const notice = () =>
      setIsAtEnd(viewport.scrollHeight - viewport.scrollTop - viewport.clientHeight < NEAR_END);
    viewport.addEventListener('scroll', notice, { passive: true });
    return () => viewport.removeEventListener('scroll', notice);
  }, [viewportRef]);

  useEffect(() => {
    const viewport = viewportRef.current;
    if (!viewport || !hasMore) return;
    const showMore = () => {
      if (viewport.scrollTop >= NEAR_TOP || heightBefore.current !== undefined) return;
      heightBefore.current = viewport.scrollHeight - viewport.scrollTop;
      setCount((shown) => shown + TURNS_PER_PAGE);
    };
    // Nobody can scroll up in what fits into the window.
    const sizes = new ResizeObserver(() => {
      if (viewport.scrollHeight <= viewport.clientHeight) showMore();
    });
    sizes.observe(viewport);
    viewport.addEventListener('scroll', showMore, { passive: true });
    return () => {
      sizes.disconnect();
      viewport.removeEventListener('scroll', showMore);
    };
  }, [viewportRef, hasMore, count]);

  useLayoutEffect(() => {
    const viewport = viewportRef.current;
    if (!viewport || heightBefore.current === undefined) return;
    viewport.scrollTop = viewport.scrollHeight - heightBefore.current;
    heightBefore.current = undefined;
  }, [viewportRef, count]);

  return count;
}
