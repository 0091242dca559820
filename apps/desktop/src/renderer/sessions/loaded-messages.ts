import type { Message, Session } from '#contract';
import { isSameMoment } from './event-processor/messages.ts';

/**
 * Joins what the host has stored of a session with what the window knows of it. The window is ahead in all
 * but the messages. Those come from the host, followed, while a turn runs, by what has only reached the window.
 */
export function mergeLoadedMessages(live: Session, stored: Session): Session {
  const onlyInWindow = live.isProcessing
    ? live.messages.filter((message) => !stored.messages.some((other) => isSameEntry(message, other)))
    : [];
  return {
    ...live,
    messages: [...stored.messages, ...onlyInWindow],
    tokenUsage: stored.tokenUsage ?? live.tokenUsage,
    sessionFolderPath: stored.sessionFolderPath ?? live.sessionFolderPath,
  };
}

/** The host and a window give an entry different ids, until the transcript has been loaded from the host. */
function isSameEntry(message: Message, other: Message): boolean {
  if (message.id === other.id) return true;
  if (message.toolUseId) return message.toolUseId === other.toolUseId;
  return message.role === other.role && message.content === other.content && isSameMoment(message, other);
}
