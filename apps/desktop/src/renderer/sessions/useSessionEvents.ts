import { useStore } from 'jotai';
import { useEffect } from 'react';
import type { SessionEvent } from '#contract';
import { windowWorkspaceIdAtom } from '../workspace/workspace.ts';
import { useEventProcessor } from './event-processor/useEventProcessor.ts';
import { recordEvent } from './recorded-events.ts';
import {
  loadedSessionsAtom,
  loadSessionMessagesAtom,
  removedSessionsAtom,
  removeSessionAtom,
  sessionAtomFamily,
  updateSessionAtom,
} from './sessions.ts';
import { handleBackgroundTaskEvent } from './useBackgroundTasks.ts';
import type { usePromptQueues } from './usePromptQueues.ts';

const ENDS_OF_TURNS: SessionEvent['type'][] = ['complete', 'interrupted', 'error'];

/** The window's one subscription to session events: the only way by which they enter its state. */
export function useSessionEvents({
  enqueueStructuredPrompt,
  clearTerminalStructuredPrompts,
}: Pick<
  ReturnType<typeof usePromptQueues>,
  'enqueueStructuredPrompt' | 'clearTerminalStructuredPrompts'
>): void {
  const store = useStore();
  const { processAgentEvent } = useEventProcessor();

  useEffect(
    () =>
      window.windowBridge.onSessionEvent((event) => {
        if (!('sessionId' in event)) return;
        const { sessionId } = event;
        recordEvent(event);
        if (event.type === 'session_deleted') store.set(removeSessionAtom, sessionId);
        if (store.get(removedSessionsAtom).has(sessionId)) return clearTerminalStructuredPrompts(sessionId);
        const { session, effects } = processAgentEvent(
          event,
          store.get(sessionAtomFamily(sessionId)),
          store.get(windowWorkspaceIdAtom) ?? '',
        );
        store.set(updateSessionAtom, sessionId, () => session);
        for (const effect of effects) {
          // No screen shows the other ones yet.
          if (effect.type === 'permission_request') {
            const { request } = effect;
            enqueueStructuredPrompt(sessionId, { type: 'permission', requestId: request.requestId, request });
          } else if (effect.type === 'request_user_input') {
            const { request } = effect;
            const { requestId } = request;
            enqueueStructuredPrompt(sessionId, { type: 'ask_user_question', requestId, request });
          }
        }
        handleBackgroundTaskEvent(store, sessionId, event);
        if (ENDS_OF_TURNS.includes(event.type)) clearTerminalStructuredPrompts(sessionId);
        if (event.type === 'messages_joined' && store.get(loadedSessionsAtom).has(sessionId)) {
          store
            .set(loadSessionMessagesAtom, sessionId)
            .catch((error: unknown) => console.error('Failed to load joined messages:', error));
        }
      }),
    [store, processAgentEvent, enqueueStructuredPrompt, clearTerminalStructuredPrompts],
  );
}
