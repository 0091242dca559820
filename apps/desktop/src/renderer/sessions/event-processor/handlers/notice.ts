import type { Message } from '#contract';
import { appendMessage, generateMessageId } from '../messages.ts';
import type { EventOf, SessionState } from '../types.ts';

export function handleStatus(state: SessionState, { message, statusType }: EventOf<'status'>): SessionState {
  const session = appendMessage(state.session, {
    id: generateMessageId(),
    role: 'status',
    content: message,
    timestamp: Date.now(),
    statusType,
  });
  return { ...state, session: { ...session, currentStatus: { message, statusType } } };
}

export function handleInfo(state: SessionState, event: EventOf<'info'>): SessionState {
  const { message: content, statusType, level: infoLevel, timestamp = Date.now() } = event;
  const { session } = state;
  if (!statusType) {
    const info: Message = { id: generateMessageId(), role: 'info', content, timestamp, infoLevel };
    return { ...state, session: appendMessage(session, info) };
  }
  // The line that said that the conversation is being compacted now says that it was.
  const messages = session.messages.map((message): Message =>
    message.role === 'status' && message.statusType === 'compacting'
      ? { ...message, role: 'info', content, statusType, infoLevel }
      : message,
  );
  return { ...state, session: { ...session, messages, currentStatus: undefined } };
}
