import { isDeepStrictEqual } from 'node:util';
import type { SessionFields } from '@zentrove/core/sessions/stored-session';
import { getSessionPath } from '@zentrove/shared/sessions/session-folders';
import { loadSessionFields } from '@zentrove/shared/sessions/session-records';
import type { NewSessionOptions } from '@zentrove/shared/sessions/session-store';
import { hasSessionNotes } from '../../files/session-notes.ts';
import type { HeldSessions } from '../held-sessions.ts';
import type { ManagedSession } from '../managed-session.ts';

/** What somebody may have chosen for a chat before its first message. */
const CHOSEN_FIELDS = [
  ...(['name', 'labels', 'sessionStatus', 'isFlagged', 'isArchived', 'hidden', 'parentSessionId'] as const),
  ...(['permissionMode', 'thinkingLevel', 'model', 'llmConnection'] as const),
  ...(['workingDirectory', 'enabledSourceSlugs'] as const),
] satisfies (keyof SessionFields)[];

/** Finds a chat in which nothing was said or chosen, so that it is what a new one with these fields would be. */
export function findEmptyChat(
  sessions: HeldSessions,
  workspaceId: string,
  fields: NewSessionOptions,
  isLeft: (session: ManagedSession) => boolean,
): ManagedSession | undefined {
  const wanted = pickChosen(fields);
  return sessions.list(workspaceId).find((session) => {
    const { id, workspace } = session;
    if (!isEmpty(session) || !isLeft(session) || hasSessionNotes(getSessionPath(workspace.rootPath, id))) {
      return false;
    }
    // The list does not know all that the file says.
    const stored = loadSessionFields(workspace.rootPath, id);
    return stored !== null && isDeepStrictEqual(pickChosen(stored), wanted);
  });
}

/** Nothing was said there yet. What an older file does not count may be a whole conversation. */
export function isEmpty({
  messagesLoaded,
  messages,
  messageCount,
  turn,
  queuedMessages,
}: ManagedSession): boolean {
  const count = messagesLoaded ? messages.length : messageCount;
  return count === 0 && !turn && !queuedMessages?.length;
}

function pickChosen(fields: Partial<SessionFields>): Partial<SessionFields> {
  return Object.fromEntries(
    CHOSEN_FIELDS.map((field) => [field, fields[field]]).filter(([, value]) => value !== undefined),
  );
}
