import { perf } from '@zentrove/shared/logging/perf';
import { getWorkspaces } from '@zentrove/shared/settings/workspaces';
import { track } from '../analytics/analytics.ts';
import type { SessionManager } from '../sessions/session-manager.ts';
import type { WindowManager } from '../windows/window-manager.ts';
import type { FollowedWorkspaces } from './follow-workspaces.ts';

/** Has a window belong to another workspace. What it asks from then on is answered for that one. */
export function switchWorkspace(
  pageId: number,
  workspaceId: string,
  windowManager: WindowManager,
  sessionManager: Pick<SessionManager, 'clearActiveViewingSession'>,
  workspaces: Pick<FollowedWorkspaces, 'show'>,
): void {
  // It may have been deleted since the window has asked which there are.
  if (!getWorkspaces().some(({ id }) => id === workspaceId)) {
    throw new Error('This workspace is not there any more.');
  }
  const end = perf.start('ipc.switchWorkspace', { workspaceId });
  const before = windowManager.getWorkspaceForWindow(pageId);
  windowManager.updateWindowWorkspace(pageId, workspaceId);
  if (before && before !== workspaceId) {
    track('desktop_workspace_switched', { from_workspace_id: before, to_workspace_id: workspaceId });
    // Nobody looks at its session any more, so what arrives there is unread.
    if (windowManager.getAllWindowsForWorkspace(before).length === 0) {
      sessionManager.clearActiveViewingSession(before);
    }
  }
  workspaces.show(workspaceId);
  end();
}
