import { useEffect, useState } from 'react';
import { createDrafts, type Drafts } from './drafts.ts';

/**
 * A page that is loaded anew can still reach the host at the first, one whose window closes hears only the second. After the
 * third, the user may go on in another window.
 */
const TIMES_TO_SAVE = ['beforeunload', 'pagehide', 'blur'];

/** The drafts of this window, for its root. They lie outside the rendered state: typing draws only the text field. */
export function useDrafts(): Drafts {
  const [drafts] = useState(createDrafts);
  useEffect(() => {
    const save = () => void drafts.saveAll();
    for (const time of TIMES_TO_SAVE) window.addEventListener(time, save);
    const stopListening = window.windowBridge.onDraftChanged(drafts.receive);
    return () => {
      for (const time of TIMES_TO_SAVE) window.removeEventListener(time, save);
      stopListening();
    };
  }, [drafts]);
  return drafts;
}
