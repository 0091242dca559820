import { useEffect, useState } from 'react';
import type { ContentMatches } from './content-search.ts';

const NO_MATCHES: ContentMatches = { matchCounts: new Map(), isComplete: true };
/** Whoever types asks once, when he rests. */
const DELAY_MS = 100;

interface Answer extends ContentMatches {
  query?: string;
}

/**
 * Finds a query in all messages of a workspace. What was found last stays until the new answer is there.
 *
 * @param query none while nothing is searched for
 */
export function useContentSearch(workspaceId: string | undefined, query: string | undefined) {
  const [answer, setAnswer] = useState<Answer>(NO_MATCHES);
  const isSearching = workspaceId !== undefined && query !== undefined;

  useEffect(() => {
    if (!isSearching) return;
    return () => {
      endSearch(workspaceId);
      setAnswer(NO_MATCHES);
    };
  }, [isSearching, workspaceId]);

  useEffect(() => {
    if (workspaceId === undefined || query === undefined) return;
    let isLatest = true;
    const timer = setTimeout(async () => {
      const { searchMessages } = await import('./content-search.ts');
      const matches = await searchMessages(workspaceId, query);
      if (isLatest) setAnswer({ ...matches, query });
    }, DELAY_MS);
    return () => {
      isLatest = false;
      clearTimeout(timer);
    };
  }, [workspaceId, query]);

  return { ...answer, isPending: isSearching && answer.query !== query };
}

/** Has the host search no further for somebody who has left. */
function endSearch(workspaceId: string): void {
  window.windowBridge.searchSessionContent(workspaceId, '').catch(() => {
    // It ends by itself after a few seconds.
  });
}
