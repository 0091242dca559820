import type {
  PendingPlanExecution,
  SessionFields,
  StoredSession,
} from '@zentrove/core/sessions/stored-session';
import { knownFiles } from './known-files.ts';
import { sessionPersistenceQueue } from './persistence-queue.ts';
import { settleMissing } from './queued-messages.ts';
import { SESSION_PERSISTENT_FIELDS } from './session-fields.ts';
import { createTokenUsage } from './session-file.ts';
import { getSessionFilePath } from './session-folders.ts';
import { sanitizeSessionId } from './session-id.ts';
import { readSessionJsonl } from './session-reader.ts';
import { getLatestRecord, loadSessionFields } from './session-records.ts';

// Every change of what a session's header holds goes through `changeSessionFields`. Whoever holds sessions in memory
// listens there, so that no copy is ever older than the file that it may be written to.

type ChangeListener = (workspaceRoot: string, sessionId: string, changes: Partial<SessionFields>) => void;
const listeners = new Set<ChangeListener>();

/** Tells each change as soon as it counts, also before it is written. Returns the function that ends this. */
export function onSessionChange(listener: ChangeListener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/**
 * Changes what a session's header holds and leaves its messages alone, also those that still wait to be written. The
 * file follows when the session has been quiet for a while. Gives whether the session was there.
 */
export function changeSessionFields(
  workspaceRoot: string,
  sessionId: string,
  change: (header: SessionFields) => void,
): boolean {
  const latest = getLatestRecord(workspaceRoot, sessionId);
  if (!latest) return false;
  const changed = { ...latest };
  change(changed);
  sessionPersistenceQueue.enqueue(changed);
  const fields = SESSION_PERSISTENT_FIELDS.filter((field) => changed[field] !== latest[field]);
  const changes = Object.fromEntries(fields.map((field) => [field, changed[field]]));
  for (const listener of listeners) listener(workspaceRoot, changed.id, changes);
  return true;
}

/**
 * Changes a header as `changeSessionFields` does, and settles once the change is written. It rejects when that fails. The
 * change counts all the same: the queue goes on trying.
 */
export async function modifySession(
  workspaceRoot: string,
  sessionId: string,
  change: (header: SessionFields) => void,
): Promise<boolean> {
  if (!changeSessionFields(workspaceRoot, sessionId, change)) return false;
  await writeNow(sanitizeSessionId(sessionId), workspaceRoot);
  return true;
}

/** An update clears these by naming them without a value. Without a value it leaves the others as they are. */
type ClearableField = (typeof clearableFields)[number];
const clearableFields = [
  'lastReadMessageId',
  'hasUnread',
  'queuedMessages',
  'sharedUrl',
  'sharedId',
  'archivedAt',
] as const;

export type SessionMetadataUpdates = Partial<
  Pick<
    SessionFields,
    | ClearableField
    | 'isFlagged'
    | 'name'
    | 'sessionStatus'
    | 'labels'
    | 'enabledSourceSlugs'
    | 'workingDirectory'
    | 'sdkCwd'
    | 'permissionMode'
    | 'model'
    | 'llmConnection'
    | 'isArchived'
  >
>;

/** Writes a session, and rejects when that fails. The queue goes on trying then. */
export async function saveSession(session: StoredSession): Promise<void> {
  sessionPersistenceQueue.enqueue(session);
  await writeNow(session.id, session.workspaceRootPath);
}

export async function clearSessionMessages(workspaceRoot: string, sessionId: string): Promise<void> {
  const fields = loadSessionFields(workspaceRoot, sessionId);
  if (!fields) return;
  // What was never read here would pass for messages of another program, and stay.
  const path = getSessionFilePath(workspaceRoot, sessionId);
  knownFiles.delete(path);
  readSessionJsonl(path);
  await saveSession({ ...fields, sdkSessionId: undefined, messages: [], tokenUsage: createTokenUsage() });
}

export function updateSessionMetadata(
  workspaceRoot: string,
  sessionId: string,
  updates: SessionMetadataUpdates,
): Promise<boolean> {
  const isClearable = (field: string) => clearableFields.some((clearable) => clearable === field);
  const changes = Object.entries(updates).filter(
    ([field, value]) => value !== undefined || isClearable(field),
  );
  return modifySession(workspaceRoot, sessionId, (header) => {
    const { queuedMessages } = header;
    Object.assign(header, Object.fromEntries(changes));
    settleMissing(getSessionFilePath(workspaceRoot, header.id), queuedMessages, header.queuedMessages);
  });
}

export function updateSessionSdkId(
  workspaceRoot: string,
  sessionId: string,
  sdkSessionId: string,
): Promise<boolean> {
  return modifySession(workspaceRoot, sessionId, (header) => {
    header.sdkSessionId = sdkSessionId;
  });
}

/** The agent SDK finds a conversation by the folder that it was started in. */
export function canUpdateSdkCwd(session: StoredSession): boolean {
  return session.messages.length === 0 && !session.sdkSessionId;
}

export function flagSession(workspaceRoot: string, sessionId: string): Promise<boolean> {
  return updateSessionMetadata(workspaceRoot, sessionId, { isFlagged: true });
}

export function unflagSession(workspaceRoot: string, sessionId: string): Promise<boolean> {
  return updateSessionMetadata(workspaceRoot, sessionId, { isFlagged: false });
}

export function setSessionStatus(
  workspaceRoot: string,
  sessionId: string,
  sessionStatus: string,
): Promise<boolean> {
  return updateSessionMetadata(workspaceRoot, sessionId, { sessionStatus });
}

export function setSessionLabels(
  workspaceRoot: string,
  sessionId: string,
  labels: string[],
): Promise<boolean> {
  return updateSessionMetadata(workspaceRoot, sessionId, { labels });
}

export function archiveSession(workspaceRoot: string, sessionId: string): Promise<boolean> {
  return updateSessionMetadata(workspaceRoot, sessionId, { isArchived: true, archivedAt: Date.now() });
}

export function unarchiveSession(workspaceRoot: string, sessionId: string): Promise<boolean> {
  return updateSessionMetadata(workspaceRoot, sessionId, { isArchived: false, archivedAt: undefined });
}

export function setPendingPlanExecution(
  workspaceRoot: string,
  sessionId: string,
  planPath: string,
): Promise<boolean> {
  return modifySession(workspaceRoot, sessionId, (header) => {
    header.pendingPlanExecution = { planPath, awaitingCompaction: true };
  });
}

export async function markCompactionComplete(workspaceRoot: string, sessionId: string): Promise<void> {
  const plan = getPendingPlanExecution(workspaceRoot, sessionId);
  if (!plan) return;
  await modifySession(workspaceRoot, sessionId, (header) => {
    header.pendingPlanExecution = { ...plan, awaitingCompaction: false };
  });
}

/** Tells whether there was a plan: of several windows that would carry it out, only the one that has removed it may. */
export async function clearPendingPlanExecution(workspaceRoot: string, sessionId: string): Promise<boolean> {
  // Asked with each message, most often without one: the whole file would be written for nothing.
  if (!getPendingPlanExecution(workspaceRoot, sessionId)) return false;
  return modifySession(workspaceRoot, sessionId, (header) => {
    delete header.pendingPlanExecution;
  });
}

export function getPendingPlanExecution(
  workspaceRoot: string,
  sessionId: string,
): PendingPlanExecution | null {
  return loadSessionFields(workspaceRoot, sessionId)?.pendingPlanExecution ?? null;
}

async function writeNow(sessionId: string, workspaceRoot: string): Promise<void> {
  await sessionPersistenceQueue.flush(sessionId, workspaceRoot);
  const cause = sessionPersistenceQueue.getSaveError(sessionId, workspaceRoot);
  if (cause) throw new Error(`The session could not be saved (${cause.message}).`, { cause });
}
