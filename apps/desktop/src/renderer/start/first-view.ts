import { useEffect, useState } from 'react';

/** How long a start may take, in milliseconds, before what comes after it no longer waits. */
const PATIENCE = 3000;

/** Settles when the window can be used: `AppShell` marks the moment. What the first view does not draw is loaded then. */
export const isFirstViewThere = new Promise<void>((resolve) => {
  new PerformanceObserver((marks) => {
    if (marks.getEntriesByName('usable').length > 0) resolve();
  }).observe({ type: 'mark', buffered: true });
  setTimeout(resolve, PATIENCE);
});

/** For what a component asks of the host only then. */
export function useIsFirstViewThere(): boolean {
  const [isThere, setIsThere] = useState(false);
  useEffect(() => void isFirstViewThere.then(() => setIsThere(true)), []);
  return isThere;
}
