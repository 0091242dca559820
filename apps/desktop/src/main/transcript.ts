import { generateMessageId, type Message } from '@zentrove/core';
import type { ManagedSession } from './managed-session.ts';

let lastTimestamp = 0;

/** Appends an entry. No two have the same time, since transcripts are ordered by it. */
export function addMessage(session: ManagedSession, fields: Omit<Message, 'id' | 'timestamp'>): Message {
  lastTimestamp = Math.max(Date.now(), lastTimestamp + 1);
  const message = { ...fields, id: generateMessageId(), timestamp: lastTimestamp };
  session.messages.push(message);
  return message;
}

export function findToolMessage({ messages }: ManagedSession, toolUseId: string): Message | undefined {
  return messages.findLast((message) => message.toolUseId === toolUseId);
}

/** Ends the tool calls of this turn that get no result any more, as windows do with theirs. */
export function endOpenTools({ messages }: ManagedSession, outcome: Partial<Message>): void {
  const turnStart = messages.findLastIndex(({ role }) => role === 'user');
  for (const message of messages.slice(turnStart + 1)) {
    if (message.toolStatus === 'executing') Object.assign(message, outcome);
  }
}
