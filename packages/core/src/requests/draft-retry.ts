import type { Message } from '../messages/message.ts';

interface Conversation {
  messages: readonly Pick<Message, 'id' | 'content'>[];
  queuedMessages: readonly { content: string }[];
  isProcessing: boolean;
}

/**
 * Tells whether the agent may try once more what an approved draft asks of it. False while it works, and once the user has tried
 * again: two tries at once may both succeed.
 * @param message has brought the draft to the agent
 */
export function canRetryDraft(
  { messages, queuedMessages, isProcessing }: Conversation,
  message: Pick<Message, 'id' | 'content'>,
): boolean {
  if (isProcessing) return false;
  const index = messages.findLastIndex(({ id }) => id === message.id);
  return ![...messages.slice(index + 1), ...queuedMessages].some(
    ({ content }) => content === message.content,
  );
}
