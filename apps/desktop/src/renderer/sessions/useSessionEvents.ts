import { useStore } from 'jotai';
import { useEffect } from 'react';
import type { PushGate } from '../workspace/push-gate.ts';
import { takeEvent } from './event-processor/late-processor.ts';
import { useEventProcessor } from './event-processor/useEventProcessor.ts';
import type { PromptQueueActions } from './usePromptQueues.ts';

/**
 * The window's one subscription to session events: the only way by which they enter its state. Gives what has it forget the
 * texts that are just arriving, for a window that goes to another workspace.
 */
export function useSessionEvents(gate: PushGate, prompts: PromptQueueActions): () => void {
  const store = useStore();
  const { processAgentEvent, clearStreamingStates } = useEventProcessor();

  useEffect(() => {
    return window.windowBridge.onSessionEvent((event) => {
      if ('sessionId' in event) gate.pass(() => takeEvent({ store, prompts, processAgentEvent }, event));
    });
  }, [store, gate, processAgentEvent, prompts]);

  return clearStreamingStates;
}
