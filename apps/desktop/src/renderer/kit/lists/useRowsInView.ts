import { useEffect, useLayoutEffect, useMemo, useRef, useState, type RefObject } from 'react';
import { flushSync } from 'react-dom';

/** Rows beyond each edge, so that a quick scroll shows no gap. */
const ROWS_AHEAD = 6;

interface RowsInViewOptions {
  /** Where each row begins, in pixels, and last where the last one ends. */
  edges: readonly number[];
  /** Space that stays free below the last row, and below one that is scrolled to. */
  endSpace?: number;
  /** Is drawn wherever it stands, such as the row with the focus. */
  keptIndex?: number;
}

/** Of a list of thousands, the rows to draw. Their heights are known, so nothing has to be measured. */
export function useRowsInView(
  viewportRef: RefObject<HTMLElement | null>,
  { edges, endSpace = 0, keptIndex = -1 }: RowsInViewOptions,
) {
  const count = edges.length - 1;
  // Rows are there in the first frame, before anybody has measured the place for them.
  const [range, setRange] = useState(() => findRange(edges, 0, window.innerHeight));

  const measure = () => {
    const viewport = viewportRef.current;
    if (!viewport) return;
    const next = findRange(edges, viewport.scrollTop, viewport.scrollTop + viewport.clientHeight);
    setRange((last) => (last.first === next.first && last.end === next.end ? last : next));
  };
  const latest = useRef(measure);
  useLayoutEffect(() => {
    latest.current = measure;
    measure();
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- Else each drawing would measure.
  }, [edges]);
  useEffect(() => {
    const viewport = viewportRef.current;
    if (!viewport) return;
    // The rows have to be there before the browser shows the new place.
    const follow = () => flushSync(() => latest.current());
    const observer = new ResizeObserver(() => latest.current());
    viewport.addEventListener('scroll', follow, { passive: true });
    observer.observe(viewport);
    return () => {
      viewport.removeEventListener('scroll', follow);
      observer.disconnect();
    };
  }, [viewportRef]);

  const rows = useMemo(() => {
    const indexes: number[] = [];
    for (let index = range.first; index < Math.min(range.end, count); index++) indexes.push(index);
    if (keptIndex >= 0 && keptIndex < count && !indexes.includes(keptIndex)) indexes.push(keptIndex);
    return indexes.sort((one, other) => one - other).map((index) => ({ index, top: edges[index] ?? 0 }));
  }, [range, count, keptIndex, edges]);

  return {
    rows,
    totalHeight: (edges[count] ?? 0) + endSpace,
    /** Scrolls as little as it takes. */
    scrollToRow(index: number): void {
      const viewport = viewportRef.current;
      const [top, bottom] = [edges[index], edges[index + 1]];
      if (!viewport || top === undefined || bottom === undefined) return;
      const lowest = bottom + endSpace - viewport.clientHeight;
      if (viewport.scrollTop > top) viewport.scrollTop = index === 0 ? 0 : top;
      else if (viewport.scrollTop < lowest) viewport.scrollTop = lowest;
      latest.current();
    },
  };
}

function findRange(edges: readonly number[], from: number, to: number): { first: number; end: number } {
  const count = edges.length - 1;
  return {
    first: Math.max(0, findRow(edges, from) - ROWS_AHEAD),
    end: Math.min(count, findRow(edges, to) + 1 + ROWS_AHEAD),
  };
}

/** The last row that begins at or above a place. */
function findRow(edges: readonly number[], place: number): number {
  let [low, high] = [0, Math.max(0, edges.length - 2)];
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if ((edges[middle] ?? 0) <= place) low = middle;
    else high = middle - 1;
  }
  return low;
}
