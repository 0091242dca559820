import { useEffect, useEffectEvent, useRef } from 'react';

/**
 * Tells when the thing that a page has shown is gone, deleted in this window or elsewhere.
 * @param isThere undefined while nobody knows
 */
export function useWhenGone(isThere: boolean | undefined, onGone: () => void): void {
  const wasThere = useRef(false);
  const leave = useEffectEvent(onGone);
  useEffect(() => {
    if (isThere === false && wasThere.current) leave();
    if (isThere !== undefined) wasThere.current = isThere;
  }, [isThere]);
}
