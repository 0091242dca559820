import { useEffect, useRef, useState } from 'react';

/**
 * Keeps something in the page until its way out has ended. `ref` belongs to the element that moves. What is shown from
 * the start is "initial", and has no way in.
 */
export function usePresence(isShown: boolean) {
  const ref = useRef<HTMLDivElement>(null);
  const [presence, setPresence] = useState<'initial' | 'entered' | 'gone'>(isShown ? 'initial' : 'gone');
  if (isShown && presence === 'gone') setPresence('entered');

  useEffect(() => {
    if (isShown) return;
    let isLeaving = true;
    const motions = ref.current?.getAnimations() ?? [];
    void Promise.allSettled(motions.map((motion) => motion.finished)).then(() => {
      if (isLeaving) setPresence('gone');
    });
    return () => {
      isLeaving = false;
    };
  }, [isShown]);

  return { ref, presence };
}
