import { useCallback, useLayoutEffect, useRef } from 'react';

/** Whoever is this close to the end, in pixels, wants to follow it. */
const NEAR_END = 24;

/**
 * Keeps the end of a scrolling element in sight while its only child grows, but only for a reader who is there.
 * Scrolling up a little is enough to be left in peace, and so is opening the details of an entry.
 */
export function useStickToEnd() {
  const viewportRef = useRef<HTMLDivElement>(null);
  const isStuck = useRef(true);

  const scrollToEnd = useCallback(() => {
    isStuck.current = true;
    viewportRef.current?.scrollTo({ top: viewportRef.current.scrollHeight });
  }, []);

  useLayoutEffect(() => {
    const viewport = viewportRef.current;
    const content = viewport?.firstElementChild;
    if (!viewport || !content) return;
    const distanceToEnd = () => viewport.scrollHeight - viewport.scrollTop - viewport.clientHeight;

    let lastTop = viewport.scrollTop;
    const handleScroll = () => {
      const hasMovedUp = viewport.scrollTop < lastTop;
      lastTop = viewport.scrollTop;
      // Content that shrinks also moves the view up, but leaves it at the very end.
      if (hasMovedUp && distanceToEnd() > 1) isStuck.current = false;
      else if (distanceToEnd() < NEAR_END) isStuck.current = true;
    };
    const handleClick = ({ target }: Event) => {
      // A menu opens above the entries and moves none of them.
      const opener = target instanceof Element && target.closest('[aria-expanded]');
      if (opener && !opener.hasAttribute('aria-haspopup')) isStuck.current = false;
    };
    const sizes = new ResizeObserver(() => {
      if (isStuck.current || distanceToEnd() < NEAR_END) scrollToEnd();
    });

    scrollToEnd();
    sizes.observe(viewport);
    sizes.observe(content);
    viewport.addEventListener('scroll', handleScroll, { passive: true });
    viewport.addEventListener('click', handleClick);
    return () => {
      sizes.disconnect();
      viewport.removeEventListener('scroll', handleScroll);
      viewport.removeEventListener('click', handleClick);
    };
  }, [scrollToEnd]);

  return { viewportRef, scrollToEnd };
}
