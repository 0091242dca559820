import { useStore } from 'jotai';
import { useCallback } from 'react';
import { generateMessageId, type Message, type Session } from '#contract';
import { getNextTime } from './event-processor/messages.ts';
import { sessionAtomFamily, updateSessionAtom } from './sessions.ts';

/** The one road by which a window sends a message. A failure ends up in the transcript, never with the caller. */
export function useSendMessage() {
  const store = useStore();
  return useCallback(
    async (sessionId: string, text: string): Promise<void> => {
      const updateSession = (update: (session: Session) => Session) =>
        store.set(updateSessionAtom, sessionId, (session) => session && update(session));

      // An idle session shows the message at once. A busy one gets it from the host when its turn has come.
      const known = store.get(sessionAtomFamily(sessionId));
      const isBusy = known?.isProcessing ?? false;
      const message: Message = {
        id: generateMessageId(),
        role: 'user',
        content: text,
        timestamp: known ? getNextTime(known) : Date.now(),
        isPending: true,
      };
      if (!isBusy) {
        updateSession((session) => ({
          ...session,
          messages: [...session.messages, message],
          isProcessing: true,
          lastMessageAt: message.timestamp,
        }));
      }

      try {
        const options = isBusy ? {} : { optimisticMessageId: message.id };
        await window.windowBridge.sendMessage(sessionId, text, undefined, undefined, options);
      } catch (error) {
        console.error('Failed to send message:', error);
        const reason = error instanceof Error ? error.message : 'Unknown error';
        updateSession((session) => ({
          ...session,
          messages: [...session.messages, createSendError(reason)],
          isProcessing: isBusy && session.isProcessing,
        }));
      }
    },
    [store],
  );
}

function createSendError(reason: string): Message {
  return {
    id: generateMessageId(),
    role: 'error',
    content: `Failed to send message: ${reason}`,
    timestamp: Date.now(),
  };
}
