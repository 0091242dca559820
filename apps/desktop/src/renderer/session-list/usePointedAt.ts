import { useEffect, useRef, useState } from 'react';

/** A mouse that lies still for longer has been left there. */
const LEFT_AFTER_MS = 5000;

/** Tells whether somebody moves the mouse over an element, which gets the other things that this gives. */
export function usePointedAt() {
  const [isPointedAt, setIsPointedAt] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const onPointerLeave = () => {
    clearTimeout(timer.current);
    setIsPointedAt(false);
  };
  const onPointerMove = () => {
    clearTimeout(timer.current);
    timer.current = setTimeout(onPointerLeave, LEFT_AFTER_MS);
    setIsPointedAt(true);
  };
  return { isPointedAt, onPointerMove, onPointerLeave };
}
