import {
  appendMessage,
  findAssistantMessage,
  findStreamingMessage,
  generateMessageId,
  updateMessageAt,
} from '../messages.ts';
import type { EventOf, SessionState } from '../types.ts';

export function handleTextDelta(state: SessionState, event: EventOf<'text_delta'>): SessionState {
  const { session } = state;
  const streaming = {
    content: (state.streaming?.content ?? '') + event.delta,
    turnId: event.turnId ?? state.streaming?.turnId,
  };
  const index = findStreamingMessage(session.messages, event.turnId);
  const message = session.messages[index];
  if (message) {
    return {
      session: updateMessageAt(session, index, { content: message.content + event.delta }),
      streaming,
    };
  }
  const started = appendMessage(session, {
    id: generateMessageId(),
    role: 'assistant',
    content: event.delta,
    timestamp: Date.now(),
    isStreaming: true,
    isPending: true,
    turnId: event.turnId,
  });
  return { session: started, streaming };
}

export function handleTextComplete({ session }: SessionState, event: EventOf<'text_complete'>): SessionState {
  const { messages } = session;
  const isActivity = !event.isIntermediate;
  const finished = {
    content: event.text,
    isStreaming: false,
    isPending: false,
    isIntermediate: event.isIntermediate,
    turnId: event.turnId,
    parentToolUseId: event.parentToolUseId,
  };

  const streamingIndex = findStreamingMessage(messages, event.turnId);
  const index = streamingIndex !== -1 ? streamingIndex : findAssistantMessage(messages, event.turnId);
  const message = messages[index];
  // Each piece of commentary between two tool calls keeps a message of its own.
  const isNextCommentary = message && !message.isStreaming && message.isIntermediate && event.isIntermediate;
  if (message && !isNextCommentary) {
    // The host's time keeps the order the same after the transcript has been loaded again.
    const changes = { ...finished, timestamp: event.timestamp ?? message.timestamp };
    return { session: updateMessageAt(session, index, changes, isActivity), streaming: null };
  }
  const added = {
    ...finished,
    id: generateMessageId(),
    role: 'assistant' as const,
    timestamp: event.timestamp ?? Date.now(),
  };
  return { session: appendMessage(session, added, isActivity), streaming: null };
}
