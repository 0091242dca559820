import { useState } from 'react';
import { flushSync } from 'react-dom';
import { tellWindow } from '../../environment/window-events.ts';

/**
 * Whether something lies open that the composer has opened. With the moment in which it closes, the user writes on: the next key
 * may come before it has faded away.
 */
export function useOpenPicker(sessionId: string | undefined) {
  const [isOpen, setIsOpen] = useState(false);
  const change = (next: boolean) => {
    if (next === isOpen) return;
    // As long as it counts as open, it keeps the focus.
    flushSync(() => setIsOpen(next));
    if (!next) tellWindow('zentrove:focus-input', { sessionId });
  };
  return [isOpen, change] as const;
}
