import { reasonOf } from '@zentrove/core/text/reason-of';
import { toast } from '../kit/toasts/toast.ts';

// What the window asks of the host about a session, where more belongs to it than the request alone.

/** Tells the host at which session the user looks. What is answered there counts as read. */
export async function reportViewedSession(sessionId: string, workspaceId: string): Promise<void> {
  try {
    await window.windowBridge.sessionCommand(sessionId, { type: 'setActiveViewing', workspaceId });
  } catch (error) {
    console.error('Failed to report the viewed session:', error);
  }
}

/** The user looks at no session any more. The host heeds only the workspace. */
export async function stopReportingViewedSession(workspaceId: string): Promise<void> {
  try {
    await window.windowBridge.sessionCommand('__clear__', { type: 'clearActiveViewing', workspaceId });
  } catch (error) {
    console.error('Failed to clear the viewed session:', error);
  }
}

/** Tells whether the user has noted something of a session, as far as that can be read. */
export async function hasNotes(sessionId: string): Promise<boolean> {
  try {
    return (await window.windowBridge.getSessionNotes(sessionId)).trim() !== '';
  } catch {
    return true;
  }
}

/** Chooses the model of a session, and with it the connection, as long as nothing was said there. */
export async function changeSessionModel(
  sessionId: string,
  workspaceId: string,
  model: string,
  connectionSlug?: string,
): Promise<void> {
  try {
    await window.windowBridge.setSessionModel(sessionId, workspaceId, model, connectionSlug);
  } catch (error) {
    toast.error('This could not be changed', { description: reasonOf(error) });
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
