import type { Message } from '#contract';
import {
  appendMessage,
  findAssistantMessage,
  findStreamingMessage,
  generateMessageId,
  updateMessageAt,
} from '../messages.ts';
import type { EventOf, SessionState } from '../types.ts';

export function handleTextDelta(
  { session, streaming }: SessionState,
  { delta, turnId }: EventOf<'text_delta'>,
): SessionState {
  const nextStreaming = {
    content: (streaming?.content ?? '') + delta,
    turnId: turnId ?? streaming?.turnId,
  };
  const index = findStreamingMessage(session.messages, turnId);
  const message = session.messages[index];
  if (message) {
    const content = message.content + delta;
    return { session: updateMessageAt(session, index, { content }), streaming: nextStreaming };
  }
  const started = appendMessage(session, {
    id: generateMessageId(),
    role: 'assistant',
    content: delta,
    timestamp: Date.now(),
    isStreaming: true,
    isPending: true,
    turnId,
  });
  return { session: started, streaming: nextStreaming };
}

export function handleTextComplete({ session }: SessionState, event: EventOf<'text_complete'>): SessionState {
  const isActivity = !event.isIntermediate;
  const finished = {
    content: event.text,
    isStreaming: false,
    isPending: false,
    isIntermediate: event.isIntermediate,
    turnId: event.turnId,
    parentToolUseId: event.parentToolUseId,
  };
  const index = findTextToFinish(session.messages, event.turnId);
  const message = session.messages[index];
  if (message) {
    // The host's time keeps the order the same after the transcript has been loaded again.
    const changes = { ...finished, timestamp: event.timestamp ?? message.timestamp };
    return { session: updateMessageAt(session, index, changes, isActivity), streaming: null };
  }
  const added: Message = {
    ...finished,
    id: generateMessageId(),
    role: 'assistant',
    timestamp: event.timestamp ?? Date.now(),
  };
  return { session: appendMessage(session, added, isActivity), streaming: null };
}

/** The text that is arriving, else one that was broken off. Finished commentary stays what it was. */
function findTextToFinish(messages: Message[], turnId?: string): number {
  const streaming = findStreamingMessage(messages, turnId);
  if (streaming !== -1) return streaming;
  const known = findAssistantMessage(messages, turnId);
  return messages[known]?.isIntermediate ? -1 : known;
}
