import type { DraftMessageRequest } from '@zentrove/core/requests/draft-message';
import { reasonOf } from '@zentrove/core/text/reason-of';
import type { AskUserQuestionResponse, CreateSessionOptions, CredentialResponse, Session } from '#contract';
import { toast } from '../kit/toasts/toast.ts';

// What the window asks of the host about a session, where more belongs to it than the request alone.

/** For safety, a chat begins in the mode that asks. The user changes it where he writes. */
export function createSession(workspaceId: string, options?: CreateSessionOptions): Promise<Session> {
  return window.windowBridge.createSession(workspaceId, { permissionMode: 'ask', ...options });
}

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

/** Chooses what draws the images of a session. False when that stays as it was. */
export async function changeImageModel(sessionId: string, model: string): Promise<boolean> {
  try {
    await window.windowBridge.sessionCommand(sessionId, { type: 'setImageModel', model });
    return true;
  } catch (error) {
    toast.error('This could not be changed', { description: reasonOf(error) });
    return false;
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

/** Puts the card of a draft away, in all windows. False when the host did not hear of it, and the card stays. */
export async function closeDraftMessage(sessionId: string, requestId: string): Promise<boolean> {
  try {
    await window.windowBridge.sessionCommand(sessionId, { type: 'closeDraftMessage', requestId });
    return true;
  } catch (error) {
    toast.error('This draft could not be closed', { description: reasonOf(error) });
    return false;
  }
}

/** Has the agent send a draft, as it stands here. False when the host did not hear of it, and the card stays. */
export async function sendDraftMessage(sessionId: string, draft: DraftMessageRequest): Promise<boolean> {
  try {
    const isOurs = await window.windowBridge.sessionCommand(sessionId, { type: 'sendDraftMessage', draft });
    if (isOurs !== true) {
      toast.info('This draft was sent or closed already', {
        description: 'What you have changed here was not sent.',
      });
    }
    return true;
  } catch (error) {
    toast.error('This draft could not be sent', { description: reasonOf(error) });
    return false;
  }
}

/** Has the agent try once more to send a draft. */
export async function retryDraftMessage(sessionId: string, messageId: string): Promise<void> {
  try {
    const isOurs = await window.windowBridge.sessionCommand(sessionId, {
      type: 'retryDraftMessage',
      messageId,
    });
    if (isOurs !== true) toast.info('This message is on its way already');
  } catch (error) {
    toast.error('This message could not be sent', { description: reasonOf(error) });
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
    const counts = await window.windowBridge.respondToPermission(sessionId, requestId, allowed, alwaysAllow);
    if (counts === false) tellTooLate();
    return true;
  } catch (error) {
    console.error('Failed to answer a permission request:', error);
    return false;
  }
}

/** False when the answers have not reached the host: the agent still waits, and can be answered again. */
export async function answerUserInput(
  sessionId: string,
  requestId: string,
  response: AskUserQuestionResponse,
): Promise<boolean> {
  try {
    const counts = await window.windowBridge.respondToUserInput(sessionId, requestId, response);
    if (counts === false) tellTooLate();
    return true;
  } catch (error) {
    console.error('Failed to answer the questions of the agent:', error);
    return false;
  }
}

/** Another window was faster, or the agent no longer waits. */
function tellTooLate(): void {
  toast.info('Your answer came too late', {
    description: 'This question was answered or taken back already.',
  });
}

/** Hands over a secret that the user has typed in, and tells whether somebody took it. */
export async function answerCredentialRequest(
  sessionId: string,
  requestId: string,
  response: CredentialResponse,
): Promise<boolean> {
  const isOpen = await window.windowBridge
    .respondToCredential(sessionId, requestId, response)
    .catch((error: unknown) => console.error('Failed to answer a credential request:', error));
  if (isOpen) return true;
  toast.error('Credential request is no longer available', {
    description: 'Retry from the latest authentication card.',
  });
  return false;
}

/** Opens the browser for a sign-in that the agent has asked for. Settles when that has ended. */
export async function startSignIn(sessionId: string, requestId: string): Promise<void> {
  try {
    await window.windowBridge.sessionCommand(sessionId, { type: 'startOAuth', requestId });
  } catch (error) {
    console.error('Failed to start OAuth:', error);
    toast.error('This sign-in could not be started', { description: reasonOf(error) });
  }
}
