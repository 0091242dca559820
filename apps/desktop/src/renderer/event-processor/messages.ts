import type { Message, Session } from '#contract';

// Events find their message by id, never by position. Each operation copies only what it changes: a view of
// an untouched message sees the same object and has nothing to draw.

/** So far apart may a window's sending or showing of an entry be from the host's storing of it. */
const SAME_MOMENT_WITHIN_MS = 5000;

let messageCount = 0;

export function generateMessageId(): string {
  messageCount += 1;
  return `msg-${Date.now()}-${messageCount}`;
}

/** Whether the window's copy of an entry and the host's may be of one age. */
export function isSameMoment(one: Message, other: Message): boolean {
  return Math.abs(one.timestamp - other.timestamp) < SAME_MOMENT_WITHIN_MS;
}

/** The streaming text of a turn, else the last streaming text of any turn, else -1. */
export function findStreamingMessage(messages: Message[], turnId?: string): number {
  const ofTurn = turnId
    ? messages.findIndex(
        (message) => isAssistantText(message) && message.turnId === turnId && message.isStreaming,
      )
    : -1;
  return ofTurn !== -1 ? ofTurn : findLastStreamingMessage(messages);
}

/** The first text of a turn, finished or not, else the last streaming text of any turn, else -1. */
export function findAssistantMessage(messages: Message[], turnId?: string): number {
  const ofTurn = turnId
    ? messages.findIndex((message) => isAssistantText(message) && message.turnId === turnId)
    : -1;
  return ofTurn !== -1 ? ofTurn : findLastStreamingMessage(messages);
}

export function findToolMessage(messages: Message[], toolUseId: string): number {
  return messages.findIndex((message) => message.toolUseId === toolUseId);
}

export function updateMessageAt(
  session: Session,
  index: number,
  changes: Partial<Message>,
  isActivity = false,
): Session {
  const message = session.messages[index];
  if (!message) return session;
  return {
    ...session,
    messages: session.messages.with(index, { ...message, ...changes }),
    ...(isActivity && { lastMessageAt: Date.now() }),
  };
}

export function appendMessage(session: Session, message: Message, isActivity = false): Session {
  return {
    ...session,
    messages: [...session.messages, message],
    ...(isActivity && { lastMessageAt: Date.now() }),
  };
}

/** For a session that the window hears of for the first time. Something happens in it, so it is working. */
export function createEmptySession(id: string, workspaceId: string, workspaceName = ''): Session {
  return {
    id,
    workspaceId,
    workspaceName,
    lastMessageAt: Date.now(),
    messages: [],
    queuedMessages: [],
    isProcessing: true,
  };
}

function isAssistantText(message: Message): boolean {
  return message.role === 'assistant';
}

function findLastStreamingMessage(messages: Message[]): number {
  return messages.findLastIndex((message) => isAssistantText(message) && message.isStreaming);
}
