import { changeSessionFields, onSessionChange } from '@zentrove/shared/sessions/session-changes';
import { getSessionPath } from '@zentrove/shared/sessions/session-folders';
import { adoptFields, type ManagedSession } from './managed-session.ts';
import { describeChanges, type SessionChanges } from './session-change-events.ts';
import type { SessionEvents } from './session-events.ts';

/**
 * The sessions of all workspaces, as the host holds them. People copy workspaces with all their sessions, so an id may
 * stand for several.
 */
export class HeldSessions {
  readonly #byId = new Map<string, ManagedSession[]>();
  readonly #events: SessionEvents;
  /** Ends the link to the store, for a host that no longer needs its sessions. */
  readonly release: () => void;

  constructor(events: SessionEvents) {
    this.#events = events;
    this.release = onSessionChange((workspaceRoot, id, changes) => {
      const folder = getSessionPath(workspaceRoot, id);
      for (const session of this.#byId.get(id) ?? []) {
        if (getSessionPath(session.workspace.rootPath, id) === folder) this.#follow(session, changes);
      }
    });
  }

  add(session: ManagedSession): void {
    this.#byId.set(session.id, [...(this.#byId.get(session.id) ?? []), session]);
  }

  /** Without a workspace, an id that stands for several sessions finds none: a message must not go to the wrong one. */
  find(sessionId: string, workspaceId?: string): ManagedSession | undefined {
    const found = (this.#byId.get(sessionId) ?? []).filter(
      ({ workspace }) => workspaceId === undefined || workspace.id === workspaceId,
    );
    return found.length === 1 ? found[0] : undefined;
  }

  /** Lists the sessions of one workspace, or of all. */
  list(workspaceId?: string): ManagedSession[] {
    const sessions = [...this.#byId.values()].flat();
    return workspaceId === undefined
      ? sessions
      : sessions.filter(({ workspace }) => workspace.id === workspaceId);
  }

  ids(): Iterable<string> {
    return this.#byId.keys();
  }

  /**
   * Changes what outlives the app of a session. Nothing else in the host does: the store takes the change over, and memory
   * and windows follow the store, whoever has changed something there.
   */
  changeSession(session: ManagedSession, changes: SessionChanges): void {
    const { id, workspace } = session;
    const isStored = changeSessionFields(workspace.rootPath, id, (fields) => Object.assign(fields, changes));
    // The file cannot be read for now. The change is saved with the transcript.
    if (!isStored) this.#follow(session, changes);
  }

  #follow(session: ManagedSession, changes: SessionChanges): void {
    adoptFields(session, changes);
    for (const event of describeChanges(changes)) this.#events.send(session, event);
  }
}
