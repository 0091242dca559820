import { createHash } from 'node:crypto';
import { closeSync, copyFileSync, existsSync, openSync, readFileSync, readSync } from 'node:fs';
import { dirname } from 'node:path';
import { isRecord } from '@zentrove/core/json/is-record';
import { debug } from '@zentrove/core/logging/debug';
import { stripAllMentions } from '@zentrove/core/mentions/mentions';
import type { TokenUsage } from '@zentrove/core/messages/message';
import { removeMarkup } from '@zentrove/core/messages/message-text';
import type {
  MessageSummary,
  SessionFields,
  SessionHeader,
  StoredMessage,
  StoredSession,
} from '@zentrove/core/sessions/stored-session';
import { safeJsonParse } from '../files/files.ts';
import { expandPath, normalizePath, toPortablePath } from '../paths/paths.ts';
import { getSessionPath } from './session-folders.ts';

// `session.jsonl` holds one JSON object a line: the header, then the messages, oldest first. Paths are full in memory
// and portable in the file, where a placeholder stands for the session's own folder: a session that is moved or
// copied takes along all that its transcript names.

export const SESSION_PATH_TOKEN = '{{SESSION_PATH}}';

/** Long enough for most headers. One for all, since a listing reads thousands of them. */
const firstLineBuffer = Buffer.allocUnsafe(8192);

/** The fields that a session keeps, in the order of the file. A record, so that the type checker misses none. */
const persistentFields: Record<keyof SessionFields, true> = {
  id: true,
  workspaceRootPath: true,
  sdkSessionId: true,
  sdkCwd: true,
  createdAt: true,
  lastUsedAt: true,
  lastMessageAt: true,
  name: true,
  isFlagged: true,
  sessionStatus: true,
  labels: true,
  hidden: true,
  lastReadMessageId: true,
  hasUnread: true,
  enabledSourceSlugs: true,
  permissionMode: true,
  workingDirectory: true,
  model: true,
  llmConnection: true,
  connectionLocked: true,
  thinkingLevel: true,
  sharedUrl: true,
  sharedId: true,
  pendingPlanExecution: true,
  queuedMessages: true,
  isArchived: true,
  archivedAt: true,
  parentSessionId: true,
  siblingOrder: true,
};
export const SESSION_PERSISTENT_FIELDS = Object.keys(persistentFields) as (keyof SessionFields)[];

/** Copies the fields that outlive the app, as far as the source has them. */
export function pickSessionFields<Source extends Partial<SessionFields>>(
  source: Source,
): Pick<Source, keyof Source & keyof SessionFields> {
  const picked: Partial<Record<keyof SessionFields, unknown>> = {};
  for (const field of SESSION_PERSISTENT_FIELDS) {
    if (source[field] !== undefined) picked[field] = source[field];
  }
  return picked as Source;
}

/** Builds the header line's record for a file that is written now. A header alone keeps what it says of messages. */
export function createSessionHeader(session: StoredSession | SessionHeader): SessionHeader {
  const { workspaceRootPath, sdkCwd, workingDirectory } = session;
  const summary = 'messages' in session ? summarizeMessages(session.messages) : session;
  // A full path gets the placeholder when it is written; "~/" would go on naming the old folder after a move.
  const isOwnFolder = sdkCwd === getSessionPath(workspaceRootPath, session.id);
  return {
    ...pickSessionFields<SessionFields>({
      ...session,
      workspaceRootPath: toPortablePath(workspaceRootPath),
      sdkCwd: isOwnFolder ? sdkCwd : sdkCwd && toPortablePath(sdkCwd),
      workingDirectory: workingDirectory && toPortablePath(workingDirectory),
      lastUsedAt: Date.now(),
    }),
    messageCount: summary.messageCount,
    lastMessageRole: summary.lastMessageRole,
    preview: summary.preview,
    tokenUsage: session.tokenUsage,
    lastFinalMessageId: summary.lastFinalMessageId,
  };
}

/** The way back: a header with full paths and under today's names. Where its workspace lies, the reader knows better. */
export function expandSessionHeader(header: SessionHeader): SessionHeader {
  const workingDirectory = header.workingDirectory && expandPath(header.workingDirectory);
  return {
    ...header,
    sdkCwd: header.sdkCwd ? expandPath(header.sdkCwd) : workingDirectory,
    workingDirectory,
    sessionStatus: header.sessionStatus ?? header.todoState,
    // What waits is sent without another question, so a damaged list counts as none.
    queuedMessages: Array.isArray(header.queuedMessages) ? header.queuedMessages : undefined,
  };
}

export function extractPreview(messages: StoredMessage[]): string | undefined {
  const request = messages.find(({ type }) => type === 'user')?.content ?? '';
  return stripAllMentions(removeMarkup(request)).slice(0, 150) || undefined;
}

export function extractLastMessageRole(messages: StoredMessage[]): SessionHeader['lastMessageRole'] {
  const type = messages.at(-1)?.type;
  switch (type) {
    case 'user':
    case 'assistant':
    case 'plan':
    case 'tool':
    case 'error':
      return type;
    default:
      return undefined;
  }
}

export function extractLastFinalMessageId(messages: StoredMessage[]): string | undefined {
  return messages.findLast(({ type, isIntermediate }) => type === 'assistant' && !isIntermediate)?.id;
}

export function createTokenUsage(): TokenUsage {
  return { inputTokens: 0, outputTokens: 0, totalTokens: 0, contextTokens: 0, costUsd: 0 };
}

export function makeSessionPathPortable(line: string, sessionPath: string): string {
  if (!sessionPath) return line;
  return line
    .replaceAll(toJsonText(normalizePath(sessionPath)), SESSION_PATH_TOKEN)
    .replaceAll(toJsonText(sessionPath), SESSION_PATH_TOKEN);
}

export function expandSessionPath(line: string, sessionPath: string): string {
  return line.replaceAll(SESSION_PATH_TOKEN, () => toJsonText(normalizePath(sessionPath)));
}

/** Reads the header as it is stored, however long the transcript is. */
export function readSessionHeader(path: string): SessionHeader | null {
  try {
    const { text } = readFirstLine(path);
    return safeJsonParse(expandSessionPath(text, dirname(path))) as SessionHeader;
  } catch (error) {
    debug('[jsonl] Failed to read session header:', path, error);
    return null;
  }
}

export function readSessionJsonl(path: string): StoredSession | null {
  try {
    const [headerLine, ...messageLines] = readFileSync(path, 'utf8')
      .split('\n')
      .filter((line) => line.trim() !== '')
      .map((line) => expandSessionPath(line, dirname(path)));
    if (headerLine === undefined) return null;
    const header = safeJsonParse(headerLine) as SessionHeader;
    const messages = parseMessagesResilient(messageLines);
    if (messages.length < messageLines.length) keepCopy(path, messageLines);
    return {
      ...pickSessionFields<SessionFields>(expandSessionHeader(header)),
      workspaceRootPath: expandPath(header.workspaceRootPath),
      messages,
      tokenUsage: header.tokenUsage ?? createTokenUsage(),
    };
  } catch (error) {
    debug('[jsonl] Failed to read session:', path, error);
    return null;
  }
}

/** One line that was cut short or edited badly does not cost the others. */
export function parseMessagesResilient(lines: string[]): StoredMessage[] {
  const messages = lines.flatMap((line) => {
    try {
      return [JSON.parse(line) as StoredMessage];
    } catch {
      debug('[jsonl] Skipping corrupted message line (truncated?):', line.slice(0, 100));
      return [];
    }
  });
  return messages.filter((message) => isRecord(message));
}

/** Gives the line without its line feed, and its size in bytes. A queued message with a picture makes it long. */
export function readFirstLine(path: string): { text: string; size: number } {
  const file = openSync(path, 'r');
  try {
    for (let buffer = firstLineBuffer; ; buffer = Buffer.allocUnsafe(buffer.length * 8)) {
      const length = readSync(file, buffer, 0, buffer.length, 0);
      const end = buffer.subarray(0, length).indexOf('\n', 1); // The file may begin with an empty line.
      const size = end < 0 ? length : end;
      if (size < buffer.length) return { text: buffer.toString('utf8', 0, size), size };
    }
  } finally {
    closeSync(file);
  }
}

/** The next write of the messages leaves out what could not be read. One copy is enough until then. */
function keepCopy(path: string, messageLines: string[]): void {
  const version = createHash('sha256').update(messageLines.join('\n')).digest('hex').slice(0, 8);
  const copy = `${path}.invalid-${version}`;
  if (existsSync(copy)) return;
  try {
    copyFileSync(path, copy);
    console.warn(`[jsonl] Some messages in ${path} could not be read. They are kept in ${copy}`);
  } catch (error) {
    console.error(`[jsonl] Some messages in ${path} could not be read, and it could not be copied:`, error);
  }
}

/** What a session's header says of its messages. */
export function summarizeMessages(messages: StoredMessage[]): MessageSummary {
  return {
    messageCount: messages.length,
    lastMessageRole: extractLastMessageRole(messages),
    preview: extractPreview(messages),
    lastFinalMessageId: extractLastFinalMessageId(messages),
  };
}

/** A text as it appears inside a JSON string. */
function toJsonText(text: string): string {
  return JSON.stringify(text).slice(1, -1);
}
