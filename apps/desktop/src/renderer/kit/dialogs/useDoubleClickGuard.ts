import { useEffect, useRef, useState } from 'react';

/** So long most systems wait for the second click of a double click. */
const DOUBLE_CLICK_MS = 500;

/**
 * Keeps what a click has opened from the second click of a double click, which would take the focus from it, and close it. Gives
 * a handler for presses outside. The component that calls this is mounted as it opens.
 */
export function useDoubleClickGuard() {
  const [openedAt] = useState(() => performance.now());
  const isSecondClick = useRef(false);
  useEffect(() => {
    const notePress = (press: MouseEvent) => {
      isSecondClick.current = press.detail > 1 && press.timeStamp < openedAt + DOUBLE_CLICK_MS;
      // The focus stays.
      if (isSecondClick.current) press.preventDefault();
    };
    window.addEventListener('mousedown', notePress, true);
    return () => window.removeEventListener('mousedown', notePress, true);
  }, [openedAt]);
  return (press: Event): void => {
    if (isSecondClick.current) press.preventDefault();
  };
}
