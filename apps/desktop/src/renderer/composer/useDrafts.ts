import { useEffect, useState } from 'react';
import { createDrafts, type Drafts } from './drafts.ts';

/** A page that is loaded anew can still reach the host at the first, one whose window closes hears only the second. */
const ENDS_OF_PAGES = ['beforeunload', 'pagehide'];

/** The drafts of this window, for its root. They lie outside the rendered state: typing draws only the text field. */
export function useDrafts(): Drafts {
  const [drafts] = useState(createDrafts);
  useEffect(() => {
    for (const end of ENDS_OF_PAGES) window.addEventListener(end, drafts.saveAll);
    return () => {
      for (const end of ENDS_OF_PAGES) window.removeEventListener(end, drafts.saveAll);
    };
  }, [drafts]);
  return drafts;
}
