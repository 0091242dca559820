import type { Session, Workspace } from '#contract';

// What the window asks of the host about itself.

interface WindowContent {
  workspaceId: string;
  workspaces: Workspace[];
  sessions: Session[];
}

/** Gives the workspace that the window shows, with its sessions, and all workspaces that there are. */
export async function loadWindowContent(): Promise<WindowContent> {
  const { getWindowWorkspace, getWorkspaces, getSessions } = window.windowBridge;
  const [workspaceId, workspaces, sessions] = await Promise.all([
    getWindowWorkspace(),
    getWorkspaces(),
    getSessions(),
  ]);
  if (!workspaceId) throw new Error('There is no workspace that this window could show.');
  return { workspaceId, workspaces, sessions };
}

/** When the user asks to close the window, an open dialog goes first, then the window. */
export function answerCloseRequests(closeTopModal: () => boolean): () => void {
  return window.windowBridge.onCloseRequested(() => {
    if (!closeTopModal()) void window.windowBridge.confirmCloseWindow();
  });
}
