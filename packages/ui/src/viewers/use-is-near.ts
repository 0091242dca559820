import { useCallback, useState, type RefCallback } from 'react';

/** Further than one turn of the wheel, so that nobody sees an empty place. */
const DISTANCE = '1500px';

/** Tells whether an element is in view or will be soon, whatever scrolls it. */
export function useIsNear(isNearAtFirst: boolean): [RefCallback<HTMLElement>, boolean] {
  const [isNear, setIsNear] = useState(isNearAtFirst);
  const watch = useCallback((element: HTMLElement | null) => {
    if (!element) return;
    const observer = new IntersectionObserver(
      (entries) => setIsNear(entries.at(-1)?.isIntersecting ?? false),
      { rootMargin: DISTANCE, scrollMargin: DISTANCE },
    );
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return [watch, isNear];
}
