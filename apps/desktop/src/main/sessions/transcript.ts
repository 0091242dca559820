import { generateMessageId, type Message } from '#contract';
import type { ManagedSession } from './managed-session.ts';

let lastTimestamp = 0;

/** Makes an entry. No two have the same time, since transcripts are ordered by it. */
export function createMessage(fields: Omit<Message, 'id' | 'timestamp'> & { id?: string }): Message {
  lastTimestamp = Math.max(Date.now(), lastTimestamp + 1);
  return { ...fields, id: fields.id ?? generateMessageId(), timestamp: lastTimestamp };
}

/** Appends an entry. */
export function addMessage(session: ManagedSession, fields: Parameters<typeof createMessage>[0]): Message {
  const message = createMessage(fields);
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

/** The message that started the running turn, or the last one. */
export function findQuestion({ messages }: ManagedSession): Message | undefined {
  return messages.findLast(({ role }) => role === 'user');
}

/** Ends the tool calls of this turn that get no result any more, as windows do with theirs. */
export function endOpenTools(session: ManagedSession, outcome: Partial<Message>): void {
  const turnStart = session.messages.findLastIndex(({ role }) => role === 'user');
  for (const message of session.messages.slice(turnStart + 1)) {
    if (message.toolStatus === 'executing') updateMessage(session, message, outcome);
  }
}

/** What a transcript says of a turn that did not come to its end. For one turn it always has the same id. */
export function createInterruption(session: ManagedSession): Message {
  const id = `${findQuestion(session)?.id}-interrupted`;
  return createMessage({ id, role: 'info', content: 'Response interrupted' });
}

/** Gives the id of the latest answer, as opposed to what an agent says between its tool calls. */
export function findLastAnswerId({ messages }: ManagedSession): string | undefined {
  return messages.findLast(({ role, isIntermediate }) => role === 'assistant' && !isIntermediate)?.id;
}
