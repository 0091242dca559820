import { useLayoutEffect, useState, type RefObject } from 'react';

/**
 * Gives the `tabIndex` of an element that scrolls. The Tab key stops there, so that keys can scroll it, but only while it has
 * more to show than fits. Code can always put the focus on it.
 */
export function useScrollStop(ref: RefObject<HTMLElement | null>): 0 | -1 {
  const [hasMore, setHasMore] = useState(false);
  useLayoutEffect(() => {
    const element = ref.current;
    if (!element) return;
    const measure = () => {
      const { scrollHeight, clientHeight, scrollWidth, clientWidth } = element;
      // Sizes are rounded where the window is zoomed.
      setHasMore(scrollHeight > clientHeight + 1 || scrollWidth > clientWidth + 1);
    };
    measure();
    const sizes = new ResizeObserver(measure);
    for (const observed of [element, ...element.children]) sizes.observe(observed);
    return () => sizes.disconnect();
  }, [ref]);
  return hasMore ? 0 : -1;
}
