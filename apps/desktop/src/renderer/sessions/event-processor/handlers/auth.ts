import type { Message } from '#contract';
import { appendMessage } from '../messages.ts';
import type { EventOf, SessionState } from '../types.ts';

export function handleAuthRequest(
  { session, streaming }: SessionState,
  { message, request }: EventOf<'auth_request'>,
): SessionState {
  const asked = appendMessage(session, message);
  // The tool waits for a credential that is typed in. A sign-in in the browser ends the turn.
  return request.type === 'credential'
    ? { session: asked, streaming }
    : { session: { ...asked, isProcessing: false }, streaming: null };
}

export function handleAuthCompleted(
  state: SessionState,
  { requestId, success, cancelled, error: authError }: EventOf<'auth_completed'>,
): SessionState {
  const authStatus = success ? 'completed' : cancelled ? 'cancelled' : 'failed';
  const messages = state.session.messages.map((message): Message =>
    message.authRequestId === requestId && message.authStatus === 'pending'
      ? { ...message, authStatus, authError }
      : message,
  );
  return { ...state, session: { ...state.session, messages } };
}
