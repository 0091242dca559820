import { generateMessageId, type Message } from '#contract';
import type { ManagedSession } from './managed-session.ts';

let lastTimestamp = 0;

/** Appends an entry. No two have the same time, since transcripts are ordered by it. */
export function addMessage(session: ManagedSession, fields: Omit<Message, 'id' | 'timestamp'>): Message {
  lastTimestamp = Math.max(Date.now(), lastTimestamp + 1);
  const message = { ...fields, id: generateMessageId(), timestamp: lastTimestamp };
  session.messages.push(message);
  return message;
}

/** Puts a changed entry in the place of one that the session has. */
export function updateMessage(
  { messages }: ManagedSession,
  message: Message,
  changes: Partial<Message>,
): Message {
  const updated = { ...message, ...changes };
  messages[messages.lastIndexOf(message)] = updated;
  return updated;
}

export function findToolCall({ messages }: ManagedSession, toolUseId: string): Message | undefined {
  return messages.findLast((message) => message.toolUseId === toolUseId);
}

/** Ends the tool calls of this turn that get no result any more, as windows do with theirs. */
export function endOpenTools(session: ManagedSession, outcome: Partial<Message>): void {
  const turnStart = session.messages.findLastIndex(({ role }) => role === 'user');
  for (const message of session.messages.slice(turnStart + 1)) {
    if (message.toolStatus === 'executing') updateMessage(session, message, outcome);
  }
}

/** Gives the id of the latest answer, as opposed to what an agent says between its tool calls. */
export function findLastAnswerId({ messages }: ManagedSession): string | undefined {
  return messages.findLast(({ role, isIntermediate }) => role === 'assistant' && !isIntermediate)?.id;
}
