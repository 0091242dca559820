import { useCallback, useEffect, useLayoutEffect, useRef, useState, type RefObject } from 'react';
import { flushSync } from 'react-dom';

/** Those from `start` up to `end`, without that one. */
interface DrawnTurns {
  start: number;
  end: number;
  total: number;
}

/** More at once would hold the window. */
const FIRST_TURNS = 2;
const TURNS_PER_STEP = 2;
/** Of a long conversation at least so many are drawn. */
const FEWEST_TURNS = 20;
/** Of more than these, the ones go again that lie so many window heights above the view. */
const MOST_TURNS = 60;
const FAR_ABOVE = 3;

/**
 * Gives which turns of a conversation are drawn: a few at its end, or around one that was asked for. Others join them at
 * both ends, a few with each frame, until there is a window's height to scroll on either side, and those go again that the
 * conversation has left far above. What is in view stays put.
 */
export function useDrawnTurns(viewportRef: RefObject<HTMLElement | null>, total: number) {
  const [drawn, setDrawn] = useState(() => drawAround(total, total));
  if (drawn.total !== total) setDrawn(followTotal(drawn, total));

  const isWhole = drawn.start === 0 && drawn.end === drawn.total;
  const isSettled = isWhole && drawn.total <= MOST_TURNS;
  const isFull = useRef(false);
  // In a conversation that does not fill the window, turns that come later would move those that are seen already.
  useLayoutEffect(() => {
    const viewport = viewportRef.current;
    if (isWhole || isFull.current || drawn.total > FEWEST_TURNS) return;
    if (!viewport || findTurns(viewport).length === 0) return;
    const { scrollTop } = viewport;
    // Turns have their own height only once they are laid out.
    viewport.style.setProperty('--unseen-turns', 'visible');
    isFull.current = viewport.scrollHeight > viewport.clientHeight;
    viewport.style.removeProperty('--unseen-turns');
    // With less to scroll for a moment, the view would be taken for one that the reader has moved.
    if (viewport.scrollTop !== scrollTop) viewport.scrollTop = scrollTop;
    if (!isFull.current) setDrawn(grow(drawn, viewport));
  }, [viewportRef, drawn, isWhole]);

  useEffect(() => {
    const viewport = viewportRef.current;
    if (!viewport || isSettled) return;
    let frame: number | undefined;
    const addTurns = () => {
      frame = undefined;
      // What draws them may still be loading.
      if (findTurns(viewport).length === 0) return growSoon();
      const next = grow(drawn, viewport);
      if (next !== drawn) keepInPlace(viewport, () => flushSync(() => setDrawn(next)));
    };
    const growSoon = () => void (frame ??= requestAnimationFrame(addTurns));
    const sizes = new ResizeObserver(growSoon);
    for (const element of [viewport, ...viewport.children]) sizes.observe(element);
    viewport.addEventListener('scroll', growSoon, { passive: true });
    return () => {
      if (frame !== undefined) cancelAnimationFrame(frame);
      sizes.disconnect();
      viewport.removeEventListener('scroll', growSoon);
    };
  }, [viewportRef, drawn, isSettled]);

  /** Draws a turn at once. Where it is far from the others, it takes their place. */
  const drawTurn = useCallback((index: number) => {
    const isDrawn = ({ start, end }: DrawnTurns) => index >= start && index < end;
    flushSync(() => setDrawn((before) => (isDrawn(before) ? before : drawAround(index, before.total))));
  }, []);

  const drawEnd = useCallback(
    () =>
      flushSync(() =>
        setDrawn((before) => (before.end === before.total ? before : drawAround(before.total, before.total))),
      ),
    [],
  );

  return { start: drawn.start, end: drawn.end, drawTurn, drawEnd };
}

function drawAround(index: number, total: number): DrawnTurns {
  const start = Math.max(Math.min(index - FIRST_TURNS / 2, total - FIRST_TURNS), 0);
  return { start, end: Math.min(start + FIRST_TURNS, total), total };
}

function followTotal(drawn: DrawnTurns, total: number): DrawnTurns {
  const isAtEnd = drawn.end === drawn.total;
  if (!isAtEnd && drawn.end <= total) return { ...drawn, total };
  if (drawn.total === 0 || drawn.start >= total) return drawAround(total, total);
  return { start: drawn.start, end: total, total };
}

function grow(drawn: DrawnTurns, viewport: HTMLElement): DrawnTurns {
  const { start, end, total } = drawn;
  const { scrollTop: above, clientHeight: wanted, scrollHeight } = viewport;
  const below = scrollHeight - above - wanted;
  // Below first: what is added above can only push down what does not fill the window.
  if (end < total && below < wanted) return { ...drawn, end: Math.min(end + TURNS_PER_STEP, total) };
  if (start > 0 && (above < wanted || end - start < FEWEST_TURNS)) {
    return { ...drawn, start: Math.max(start - TURNS_PER_STEP, 0) };
  }
  if (end - start <= MOST_TURNS) return drawn;
  const turns = findTurns(viewport);
  const firstLeft = turns[TURNS_PER_STEP];
  const isFar = firstLeft && distance(firstLeft, viewport) > FAR_ABOVE * wanted;
  if (!isFar || turns.slice(0, TURNS_PER_STEP).some(holdsSelection)) return drawn;
  return { ...drawn, start: start + TURNS_PER_STEP };
}

/** With the turn, the selected text would go, or what somebody types there. */
function holdsSelection(turn: Element): boolean {
  return getSelection()?.containsNode(turn, true) ?? false;
}

/** The browser does this too, but not at the very top. */
function keepInPlace(viewport: HTMLElement, change: () => void): void {
  // The first ones may go with the change.
  const turn = findTurns(viewport).at(-1);
  const before = turn?.getBoundingClientRect().top ?? 0;
  change();
  const moved = (turn?.getBoundingClientRect().top ?? 0) - before;
  if (moved !== 0) viewport.scrollTop += moved;
}

/** How far an element begins above the view. */
function distance(element: Element, viewport: HTMLElement): number {
  return viewport.getBoundingClientRect().top - element.getBoundingClientRect().top;
}

function findTurns(viewport: HTMLElement): Element[] {
  return [...viewport.querySelectorAll('[data-turn]')];
}
