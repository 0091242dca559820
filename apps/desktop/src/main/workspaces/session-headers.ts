import { existsSync } from 'node:fs';
import { isDeepStrictEqual } from 'node:util';
import type { SessionHeader } from '@zentrove/core/sessions/stored-session';
import { sessionPersistenceQueue } from '@zentrove/shared/sessions/persistence-queue';
import { pickSessionFields } from '@zentrove/shared/sessions/session-file';
import { getSessionFilePath, getSessionPath } from '@zentrove/shared/sessions/session-folders';
import { readOwnHeader } from '@zentrove/shared/sessions/session-records';
import { headerToMetadata } from '@zentrove/shared/sessions/session-store';
import { sessionLog } from '../logger.ts';
import { describeForAutomations } from '../sessions/automation-snapshot.ts';
import type { HeldSessions } from '../sessions/held-sessions.ts';
import type { ManagedSession } from '../sessions/managed-session.ts';
import { describeChanges, type SessionChanges } from '../sessions/session-change-events.ts';

/** Follows the first lines of a workspace's session files. */
export class SessionHeaders {
  readonly #sessions: HeldSessions;
  readonly #workspaceRoot: string;
  /** Sessions with a status that the workspace does not know, or not yet: a synced folder brings files in any order. */
  readonly #awaitingStatus = new Set<string>();

  constructor(sessions: HeldSessions, workspaceRoot: string) {
    this.#sessions = sessions;
    this.#workspaceRoot = workspaceRoot;
  }

  /**
   * Takes over what somebody has changed in the file of a session, and lets automations start for what is new in it. Changes made in
   * the app come this way too: memory has them by then, and automations do not.
   */
  follow(sessionId: string, header: SessionHeader): void {
    const session = this.#sessions.findByFolder(getSessionPath(this.#workspaceRoot, sessionId));
    if (!session || isNewerThanFile(session)) return;
    const stored = headerToMetadata(header, this.#workspaceRoot);
    if (!stored) return;
    this.#awaitingStatus.delete(sessionId);
    if (header.sessionStatus && stored.sessionStatus !== header.sessionStatus) {
      this.#awaitingStatus.add(sessionId);
      stored.sessionStatus = session.sessionStatus ?? 'todo';
    }
    takeOver(this.#sessions, session, stored);
    // The user knows nothing of a hidden session, and wants nothing started for it.
    if (session.hidden) return;
    this.#sessions
      .getAutomations(this.#workspaceRoot)
      ?.updateSessionMetadata(sessionId, describeForAutomations(stored))
      .catch((error: unknown) => sessionLog.error('[Automations] Failed to update session metadata:', error));
  }

  /** To be called when the workspace has other statuses. */
  followAwaited(): void {
    for (const sessionId of [...this.#awaitingStatus]) {
      const header = readOwnHeader(this.#workspaceRoot, sessionId);
      if (header) this.follow(sessionId, header);
    }
  }
}

/** Takes over what was read of a workspace's sessions again, after a time in which nobody has followed its files. */
export function catchUp(sessions: HeldSessions, found: ManagedSession[]): void {
  for (const stored of found) {
    const { id, workspace } = stored;
    const session = sessions.findByFolder(getSessionPath(workspace.rootPath, id));
    if (session) {
      if (!isNewerThanFile(session)) takeOver(sessions, session, stored);
      continue;
    }
    // The user may have deleted it meanwhile.
    if (!existsSync(getSessionFilePath(workspace.rootPath, id))) continue;
    sessions.add(stored);
    // Windows take what they hear of an unknown session for its beginning, and would show this one.
    if (stored.hidden) continue;
    for (const event of describeChanges(pickSessionFields(stored))) sessions.events.send(stored, event);
  }
}

/** What is about to be written is newer than the file. The write is told too. */
function isNewerThanFile({ id, turn, workspace }: ManagedSession): boolean {
  return turn !== undefined || sessionPersistenceQueue.isWriting(id, workspace.rootPath);
}

function takeOver(
  sessions: HeldSessions,
  session: ManagedSession,
  { name, sessionStatus = 'todo', labels = [], isFlagged = false }: SessionChanges,
): void {
  const changes: SessionChanges = {
    ...(!isDeepStrictEqual(session.labels ?? [], labels) && { labels }),
    ...((session.isFlagged ?? false) !== isFlagged && { isFlagged }),
    ...((session.sessionStatus ?? 'todo') !== sessionStatus && { sessionStatus }),
    ...(session.name !== name && { name }),
  };
  if (Object.keys(changes).length === 0) return;
  sessionLog.info(`External metadata change detected for session ${session.id}`);
  sessions.follow(session, changes);
}
