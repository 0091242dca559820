import { useEffect, useState } from 'react';
import { endSearch, NO_MATCHES, searchMessages, type ContentMatches } from './content-search.ts';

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
