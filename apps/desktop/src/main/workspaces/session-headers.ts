import { isDeepStrictEqual } from 'node:util';
import type { SessionHeader } from '@zentrove/core/sessions/stored-session';
import { sessionPersistenceQueue } from '@zentrove/shared/sessions/persistence-queue';
import { getSessionPath } from '@zentrove/shared/sessions/session-folders';
import { headerToMetadata } from '@zentrove/shared/sessions/session-store';
import { sessionLog } from '../logger.ts';
import { describeForAutomations } from '../sessions/automation-snapshot.ts';
import type { HeldSessions } from '../sessions/held-sessions.ts';
import type { SessionChanges } from '../sessions/session-change-events.ts';

/**
 * Takes over what somebody has changed in the file of a session, and lets automations start for what is new in it. Changes made in
 * the app come this way too: memory has them by then, and automations do not.
 */
export function followSessionHeader(
  sessions: HeldSessions,
  workspaceRoot: string,
  sessionId: string,
  header: SessionHeader,
): void {
  const session = sessions.findByFolder(getSessionPath(workspaceRoot, sessionId));
  // What is about to be written is newer than the file. The write is told too.
  if (!session || session.turn || sessionPersistenceQueue.isWriting(sessionId, workspaceRoot)) return;
  const stored = headerToMetadata(header, workspaceRoot);
  if (!stored) return;

  const { name, sessionStatus, labels = [], isFlagged = false } = stored;
  const changes: SessionChanges = {
    ...(!isDeepStrictEqual(session.labels ?? [], labels) && { labels }),
    ...((session.isFlagged ?? false) !== isFlagged && { isFlagged }),
    ...((session.sessionStatus ?? 'todo') !== sessionStatus && { sessionStatus }),
    ...(session.name !== name && { name }),
  };
  if (Object.keys(changes).length > 0) {
    sessionLog.info(`External metadata change detected for session ${sessionId}`);
    sessions.follow(session, changes);
  }
  sessions
    .getAutomations(workspaceRoot)
    ?.updateSessionMetadata(sessionId, describeForAutomations(stored))
    .catch((error: unknown) => sessionLog.error('[Automations] Failed to update session metadata:', error));
}
