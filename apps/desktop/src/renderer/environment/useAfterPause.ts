import { useEffect, useState } from 'react';
import { saveBeforeLeaving, TYPING_PAUSE_MS } from './unsaved-work.ts';

/**
 * For what is saved when the typing pauses, and at once when the field, the window or its workspace goes. `do` waits with a
 * task in place of the last one, `doNow` waits no longer.
 */
export function useAfterPause() {
  const [pause] = useState(createPause);
  useEffect(() => {
    const endSaving = saveBeforeLeaving(pause.doNow);
    return () => {
      endSaving();
      pause.doNow();
    };
  }, [pause]);
  return pause;
}

function createPause() {
  let timer: number | undefined;
  let next: (() => void) | undefined;
  const doNow = () => {
    clearTimeout(timer);
    const task = next;
    next = undefined;
    task?.();
  };
  return {
    doNow,
    do(task: () => void): void {
      clearTimeout(timer);
      next = task;
      timer = window.setTimeout(doNow, TYPING_PAUSE_MS);
    },
  };
}
