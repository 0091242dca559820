// What the window asks of the host about a session, where more belongs to it than the request alone.

/** Tells the host at which session the user looks. What is answered there counts as read. */
export async function reportViewedSession(sessionId: string, workspaceId: string): Promise<void> {
  try {
    await window.windowBridge.sessionCommand(sessionId, { type: 'setActiveViewing', workspaceId });
  } catch (error) {
    console.error('Failed to report the viewed session:', error);
  }
}

/** Breaks off the agent's turn. The transcript says so. */
export async function stopTurn(sessionId: string): Promise<void> {
  try {
    await window.windowBridge.cancelProcessing(sessionId, false);
  } catch (error) {
    console.error('Failed to cancel processing:', error);
  }
}

/** Stops a shell that runs in the background. One that has ended by itself is as good as stopped. */
export async function stopShell(sessionId: string, shellId: string): Promise<void> {
  await window.windowBridge.killShell(sessionId, shellId).catch(() => {});
}

/** False when the answer has not reached the host: the agent still waits, and can be answered again. */
export async function answerPermissionRequest(
  sessionId: string,
  requestId: string,
  allowed: boolean,
  alwaysAllow: boolean,
): Promise<boolean> {
  try {
    await window.windowBridge.respondToPermission(sessionId, requestId, allowed, alwaysAllow);
    return true;
  } catch (error) {
    console.error('Failed to answer a permission request:', error);
    return false;
  }
}
