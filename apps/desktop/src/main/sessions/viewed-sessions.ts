import type { PushTarget } from '../windows/push.ts';
import type { ManagedSession } from './managed-session.ts';
import type { SessionWindows } from './session-events.ts';

/** Which session each window shows. A window that has closed shows none. */
export class ViewedSessions {
  readonly #byWorkspace = new Map<string, WeakMap<PushTarget, string>>();
  #windows?: SessionWindows;

  setWindows(windows: SessionWindows): void {
    this.#windows = windows;
  }

  /** @param sessionId "" for none */
  set(workspaceId: string, window: PushTarget, sessionId: string): void {
    const ofWorkspace = this.#byWorkspace.get(workspaceId) ?? new WeakMap<PushTarget, string>();
    this.#byWorkspace.set(workspaceId, ofWorkspace.set(window, sessionId));
  }

  clear(workspaceId: string): void {
    this.#byWorkspace.delete(workspaceId);
  }

  /** @param except a window that does not count */
  has({ id, workspace }: ManagedSession, except?: PushTarget): boolean {
    const ofWorkspace = this.#byWorkspace.get(workspace.id);
    const windows = this.#windows?.getAllWindowsForWorkspace(workspace.id) ?? [];
    return windows.some((window) => window !== except && ofWorkspace?.get(window) === id);
  }
}
