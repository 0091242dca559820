import { availableParallelism } from 'node:os';
import { basename, dirname } from 'node:path';
import type {
  SessionSearchAnswer,
  SessionSearchMatch,
  SessionSearchResult,
} from '#contract/channels/sessions';
import { searchLog } from '../logger.ts';
import { createLinePattern, createMatcher, extractSnippetFast, readMessageText } from './message-hits.ts';
import { findLines, type FoundLine } from './ripgrep.ts';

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

interface SearchMatch extends SessionSearchMatch {
  matchText: string;
}

/** A long session is counted by its first lines. */
const MAX_LINES_PER_SESSION = 10;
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

  const results = new Map<string, SessionSearchResult>();
  /** Gives the files whose first lines with the query are all such that nobody reads them. */
  async function collect(
    places: string[],
    isWanted: (path: string) => boolean,
    maxLines?: number,
  ): Promise<string[]> {
    const unread = new Map<string, number>();
    const read = new Map<string, number>();
    const matcher = createMatcher(query, ignoreCase);
    const args = createArguments(query, places, ignoreCase, maxLines);
    for await (const line of findLines(args, search.signal)) {
      const { text: path } = line.path;
      if (path === undefined || !isWanted(path)) continue;
      const found = findHits(line, matcher);
      const lines = found ? read : unread;
      const lineCount = (lines.get(path) ?? 0) + 1;
      lines.set(path, lineCount);
      if (!found || lineCount > MAX_LINES_PER_SESSION) continue;
      const { sessionId, matchCount, match } = found;
      const result = results.get(sessionId) ?? { sessionId, matchCount: 0, matches: [] };
      results.set(sessionId, result);
      result.matchCount += matchCount;
      const hasRoom = results.size <= maxSessions && result.matches.length < maxMatchesPerSession;
      if (hasRoom) result.matches.push(match);
    }
    return [...unread.keys()].filter((path) => unread.get(path) === maxLines);
  }

  let hasFailed = false;
  try {
    const unsure = new Set(await collect([sessionsFolder], () => true, MAX_LINES_PER_SESSION));
    // An agent may have named it at each of its steps, and answered at the end.
    if (unsure.size > 0 && !search.signal.aborted) {
      await collect(unsure.size > MAX_PATHS ? [sessionsFolder] : [...unsure], (path) => unsure.has(path));
    }
  } catch (error) {
    hasFailed = true;
    searchLog.error('[search] ripgrep error:', error);
  } finally {
    clearTimeout(timer);
  }
  searchLog.info('ripgrep:complete', {
    searchId,
    durationMs: Date.now() - startedAt,
    totalSessions: results.size,
    returnedSessions: Math.min(results.size, maxSessions),
  });
  return {
    sessions: [...results.values()].toSorted((one, other) => other.matchCount - one.matchCount),
    isComplete: !hasFailed && !search.signal.aborted,
  };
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
    ...['-g', '**/session.jsonl', '--max-depth', '2'],
    // A `.gitignore` of a folder above would hide all sessions.
    ...['--no-ignore', '--no-config'],
    // Its threads often wait for each other. With one to a processor, most of them sleep.
    ...['--threads', String(2 * availableParallelism())],
    ...(ignoreCase ? ['-i'] : []),
    ...['-e', createLinePattern(query), '--', ...places],
  ];
}

function findHits({ path, lines, line_number: lineNumber }: FoundLine, matcher: RegExp) {
  if (path.text === undefined || lines.text === undefined) return undefined;
  const sessionFolder = dirname(path.text);
  const sessionId = basename(sessionFolder);
  const text = readMessageText(lines.text, sessionFolder) ?? '';
  const hits = text.match(matcher);
  if (!hits) return undefined;
  const [matchText] = hits;
  const match: SearchMatch = {
    sessionId,
    lineNumber,
    snippet: extractSnippetFast(text, matchText),
    matchText,
  };
  return { sessionId, matchCount: hits.length, match };
}
