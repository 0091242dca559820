import type { DraftMessageRequest } from '@zentrove/core/requests/draft-message';
import { reasonOf } from '@zentrove/core/text/reason-of';
import type { AskUserQuestionResponse, CredentialResponse } from '#contract';
import { toast } from '../kit/toasts/toast.ts';

// What the user answers an agent. No window begins with that.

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
