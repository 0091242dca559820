import { describeTypedError, type Message, type Session } from '#contract';
import { appendMessage, generateMessageId, isSameMoment, updateMessageAt } from '../messages.ts';
import type { EventOf, ProcessResult, SessionState } from '../types.ts';

export function handleUserMessage(state: SessionState, event: EventOf<'user_message'>): ProcessResult {
  const { session } = state;
  const index = findOwnCopy(session.messages, event);
  const confirmed =
    index === -1
      ? appendMessage(session, { ...event.message, isPending: false })
      : updateMessageAt(session, index, { id: event.message.id, isPending: false });
  return {
    state: { ...state, session: { ...confirmed, lastMessageAt: Date.now(), isProcessing: true } },
    effects: [],
  };
}

export function handleComplete({ session }: SessionState, event: EventOf<'complete'>): ProcessResult {
  const ended = endTurn(session, (message) =>
    message.toolStatus === 'executing' ? { ...message, toolStatus: 'completed' } : message,
  );
  return withoutStreaming({ ...ended, tokenUsage: event.tokenUsage ?? session.tokenUsage });
}

export function handleError({ session }: SessionState, event: EventOf<'error'>): ProcessResult {
  return failTurn(session, event, { content: event.error });
}

export function handleTypedError({ session }: SessionState, event: EventOf<'typed_error'>): ProcessResult {
  return failTurn(session, event, describeTypedError(event.error));
}

export function handleInterrupted({ session }: SessionState, event: EventOf<'interrupted'>): ProcessResult {
  const ended = endTurn(session, failUnfinishedTool('Interrupted'));
  const messages = ended.messages.filter((message) => message.role !== 'status');
  return withoutStreaming({ ...ended, messages: event.message ? [...messages, event.message] : messages });
}

export function handlePermissionRequest(
  state: SessionState,
  { request }: EventOf<'permission_request'>,
): ProcessResult {
  return { state, effects: [{ type: 'permission_request', request }] };
}

/**
 * The message that this window showed when it was sent. Ids decide; equal text counts only for a message that is
 * still unconfirmed, since people do send the same words twice.
 */
function findOwnCopy(
  messages: Message[],
  { message: stored, optimisticMessageId }: EventOf<'user_message'>,
): number {
  const byId = messages.findIndex(
    ({ role, id }) => role === 'user' && (id === stored.id || id === optimisticMessageId),
  );
  if (byId !== -1) return byId;
  return messages.findIndex(
    (message) =>
      message.role === 'user' &&
      message.isPending &&
      message.content === stored.content &&
      isSameMoment(message, stored),
  );
}

function failTurn(
  session: Session,
  { timestamp = Date.now() }: { timestamp?: number },
  error: Partial<Message> & { content: string },
): ProcessResult {
  const ended = endTurn(session, failUnfinishedTool('Error occurred'));
  const message: Message = { id: generateMessageId(), role: 'error', timestamp, ...error };
  return withoutStreaming({ ...ended, messages: [...ended.messages, message] });
}

/** Ends what still runs. A text left streaming here would take in the words of the next turn. */
function endTurn(session: Session, endTool: (message: Message) => Message): Session {
  const end = (message: Message) => {
    if (message.role === 'tool') return endTool(message);
    if (message.role !== 'assistant' || !(message.isStreaming || message.isPending)) return message;
    return { ...message, isStreaming: false, isPending: false };
  };
  return { ...session, messages: session.messages.map(end), isProcessing: false };
}

function failUnfinishedTool(reason: string) {
  return (message: Message): Message => {
    const isFinished = message.toolStatus === 'completed' || message.toolStatus === 'error';
    if (isFinished || message.toolResult !== undefined) return message;
    return { ...message, toolStatus: 'error', toolResult: reason, isError: true };
  };
}

function withoutStreaming(session: Session): ProcessResult {
  return { state: { session, streaming: null }, effects: [] };
}
