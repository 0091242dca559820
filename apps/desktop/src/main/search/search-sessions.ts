import { availableParallelism } from 'node:os';
import type { SessionSearchAnswer } from '#contract/channels/sessions';
import { searchLog } from '../logger.ts';
import { createLinePattern, createMatcher } from './message-hits.ts';
import { findLines } from './ripgrep.ts';
import { MAX_LINES_PER_SESSION, SessionHits } from './session-hits.ts';

export interface SearchOptions {
  /** Milliseconds after which the search ends with what it has found. */
  timeout?: number;
  maxMatchesPerSession?: number;
  /** How many sessions get snippets. The others are only counted. */
  maxSessions?: number;
  ignoreCase?: boolean;
  /** Names the search in the log. */
  searchId?: string;
  /** Who asks. His new search ends the one before. */
  asker?: object;
}

/** On Windows, a command line has room for so many paths. */
const MAX_PATHS = 100;

const runningSearches = new WeakMap<object, AbortController>();

/** Finds the sessions that have a text in their messages, those with the most hits first. It never rejects. */
export async function searchSessions(
  query: string,
  sessionsFolder: string,
  {
    timeout = 5000,
    maxMatchesPerSession = 3,
    maxSessions = 50,
    ignoreCase = true,
    searchId = Date.now().toString(36),
    asker = searchSessions,
  }: SearchOptions = {},
): Promise<SessionSearchAnswer> {
  runningSearches.get(asker)?.abort();
  if (!query.trim()) return { sessions: [], isComplete: true };
  searchLog.info('ripgrep:start', { searchId, query });
  const startedAt = Date.now();
  const search = new AbortController();
  runningSearches.set(asker, search);
  const timer = setTimeout(() => {
    searchLog.warn(`[search] Search timed out after ${timeout}ms`);
    search.abort();
  }, timeout);

  const hits = new SessionHits(createMatcher(query, ignoreCase), maxSessions, maxMatchesPerSession);
  const find = (places: string[], maxLines?: number) =>
    findLines(createArguments(query, places, ignoreCase, maxLines), search.signal);
  let hasFailed = false;
  try {
    for await (const line of find([sessionsFolder], MAX_LINES_PER_SESSION)) hits.add(line);
    const undecided = hits.listUndecided();
    if (undecided.length > 0 && !search.signal.aborted) {
      const isUndecided = new Set<string | undefined>(undecided);
      for await (const line of find(undecided.length > MAX_PATHS ? [sessionsFolder] : undecided)) {
        if (isUndecided.has(line.path.text)) hits.add(line);
      }
    }
  } catch (error) {
    hasFailed = true;
    searchLog.error('[search] ripgrep error:', error);
  } finally {
    clearTimeout(timer);
  }
  const sessions = hits.list();
  searchLog.info('ripgrep:complete', {
    searchId,
    durationMs: Date.now() - startedAt,
    totalSessions: sessions.length,
    returnedSessions: Math.min(sessions.length, maxSessions),
  });
  return { sessions, isComplete: !hasFailed && !search.signal.aborted };
}

function createArguments(
  query: string,
  places: string[],
  ignoreCase: boolean,
  maxLines: number | undefined,
): string[] {
  return [
    ...(maxLines === undefined ? [] : ['--max-count', String(maxLines)]),
    // What lies deeper are an agent's own files, whatever they are called.
    ...['-g', '**/session.jsonl', '-g', '**/session.jsonl.turn', '--max-depth', '2'],
    // A `.gitignore` of a folder above would hide all sessions.
    ...['--no-ignore', '--no-config'],
    // Its threads often wait for each other. With one to a processor, most of them sleep.
    ...['--threads', String(2 * availableParallelism())],
    ...(ignoreCase ? ['-i'] : []),
    ...['-e', createLinePattern(query), '--', ...places],
  ];
}
