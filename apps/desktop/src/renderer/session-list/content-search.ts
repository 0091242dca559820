import { searchLog } from '../environment/logger.ts';

/** What the host has found in the messages of a workspace. */
export interface ContentMatches {
  /** By session. One without hits has no entry. */
  matchCounts: ReadonlyMap<string, number>;
  /** False when the search has ended before it was through. */
  isComplete: boolean;
  /** Under this name the host logs its side of the search. */
  searchId?: string;
}

/** The host ends the search before. A search that fails finds nothing and says that there may be something. */
export async function searchMessages(workspaceId: string, query: string): Promise<ContentMatches> {
  const searchId = Date.now().toString(36);
  const startedAt = performance.now();
  searchLog.info('search:start', { searchId, query });
  try {
    const { sessions, isComplete } = await window.windowBridge.searchSessionContent(
      workspaceId,
      query,
      searchId,
    );
    const durationMs = Math.round(performance.now() - startedAt);
    searchLog.info('search:results', { searchId, durationMs, resultCount: sessions.length });
    return {
      matchCounts: new Map(sessions.map(({ sessionId, matchCount }) => [sessionId, matchCount])),
      isComplete,
      searchId,
    };
  } catch (error) {
    console.error('[SessionList] Content search error:', error);
    return { matchCounts: new Map(), isComplete: false };
  }
}
