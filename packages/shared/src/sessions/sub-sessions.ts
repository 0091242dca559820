import type { SessionFamily, SessionFields, SessionMetadata } from '@zentrove/core/sessions/stored-session';
import {
  archiveSession,
  createSession,
  deleteSession,
  listSessions,
  loadSessionFields,
  modifySession,
  unarchiveSession,
  type NewSessionOptions,
} from './session-store.ts';

// A session can have child sessions, one level deep. Only the children name their parent.

export type SubSessionOptions = Omit<NewSessionOptions, 'hidden' | 'isFlagged' | 'parentSessionId'>;

/** Creates a child that works as its parent does, unless the options say otherwise. */
export async function createSubSession(
  root: string,
  parentSessionId: string,
  options: SubSessionOptions = {},
): Promise<SessionFields> {
  const parent = loadSessionFields(root, parentSessionId);
  if (!parent) throw new Error(`Parent session not found: ${parentSessionId}`);
  if (parent.parentSessionId) throw new Error('Cannot create sub-session of a sub-session (max 1 level)');
  return createSession(root, {
    name: options.name,
    workingDirectory: options.workingDirectory ?? parent.workingDirectory,
    permissionMode: options.permissionMode ?? parent.permissionMode,
    enabledSourceSlugs: options.enabledSourceSlugs ?? parent.enabledSourceSlugs,
    model: options.model ?? parent.model,
    sessionStatus: options.sessionStatus,
    labels: options.labels,
    parentSessionId: parent.id,
  });
}

export function getChildSessions(root: string, sessionId: string): SessionMetadata[] {
  return findChildren(listSessions(root), sessionId);
}

export function hasChildren(root: string, sessionId: string): boolean {
  return getChildSessions(root, sessionId).length > 0;
}

export function getParentSession(root: string, sessionId: string): SessionMetadata | null {
  return getSessionFamily(root, sessionId)?.parent ?? null;
}

export function getSiblingsSessions(root: string, sessionId: string): SessionMetadata[] {
  const parentSessionId = loadSessionFields(root, sessionId)?.parentSessionId;
  if (!parentSessionId) return [];
  return getChildSessions(root, parentSessionId).filter(({ id }) => id !== sessionId);
}

/** Gives nothing for a session without a parent, also when the parent was deleted. */
export function getSessionFamily(root: string, sessionId: string): SessionFamily | null {
  const sessions = listSessions(root);
  const self = sessions.find(({ id }) => id === sessionId);
  const parent = sessions.find(({ id }) => id === self?.parentSessionId);
  if (!self || !parent) return null;
  return { parent, siblings: findChildren(sessions, parent.id).filter((child) => child !== self), self };
}

/** Sorts as the user has arranged them, what came later behind; or the oldest first when nobody arranged them. */
export function sortSiblings(sessions: SessionMetadata[]): SessionMetadata[] {
  const areArranged = sessions.some(({ siblingOrder }) => siblingOrder !== undefined);
  const getPosition = ({ siblingOrder = Number.MAX_VALUE, createdAt }: SessionMetadata) =>
    areArranged ? siblingOrder : createdAt;
  return sessions.toSorted((one, other) => getPosition(one) - getPosition(other));
}

export async function updateSiblingOrder(root: string, orderedIds: string[]): Promise<void> {
  for (const [siblingOrder, id] of orderedIds.entries()) {
    await modifySession(root, id, (header) => Object.assign(header, { siblingOrder }));
  }
}

/** Archives the children, then the session, and gives how many these are. */
export async function archiveSessionCascade(root: string, sessionId: string): Promise<number> {
  const ids = [...getChildSessions(root, sessionId).map(({ id }) => id), sessionId];
  for (const id of ids) await archiveSession(root, id);
  return ids.length;
}

export async function unarchiveSessionCascade(
  root: string,
  sessionId: string,
  includeChildren = true,
): Promise<number> {
  const children = includeChildren ? getChildSessions(root, sessionId) : [];
  const ids = [sessionId, ...children.filter(({ isArchived }) => isArchived).map(({ id }) => id)];
  for (const id of ids) await unarchiveSession(root, id);
  return ids.length;
}

/** Deletes the children and the session, and gives how many are gone. */
export function deleteSessionCascade(root: string, sessionId: string): number {
  const ids = [...getChildSessions(root, sessionId).map(({ id }) => id), sessionId];
  return ids.filter((id) => deleteSession(root, id)).length;
}

function findChildren(sessions: SessionMetadata[], parentSessionId: string): SessionMetadata[] {
  return sortSiblings(sessions.filter((session) => session.parentSessionId === parentSessionId));
}
