import { useCallback, useState } from 'react';
import type { StructuredPromptEnvelope } from '#contract';

/** The waiting prompts of each session, oldest first. A session without any has no entry. */
export type PromptQueues = ReadonlyMap<string, readonly StructuredPromptEnvelope[]>;

export function usePromptQueues() {
  const [pendingStructuredPrompts, setQueues] = useState<PromptQueues>(new Map());

  /** The host tells a window that asks for its sessions about the waiting prompts again; each is shown once. */
  const enqueueStructuredPrompt = useCallback((sessionId: string, prompt: StructuredPromptEnvelope) => {
    setQueues((queues) => {
      const queue = queues.get(sessionId) ?? [];
      const isKnown = queue.some(({ requestId }) => requestId === prompt.requestId);
      return isKnown ? queues : withQueue(queues, sessionId, [...queue, prompt]);
    });
  }, []);

  const dequeueStructuredPrompt = useCallback((sessionId: string, requestId: string) => {
    setQueues((queues) => {
      const rest = (queues.get(sessionId) ?? []).filter((prompt) => prompt.requestId !== requestId);
      return withQueue(queues, sessionId, rest);
    });
  }, []);

  /** A turn that has ended will never take the answers that it asked for. */
  const clearTerminalStructuredPrompts = useCallback((sessionId: string) => {
    setQueues((queues) => (queues.has(sessionId) ? withQueue(queues, sessionId, []) : queues));
  }, []);

  return {
    pendingStructuredPrompts,
    enqueueStructuredPrompt,
    dequeueStructuredPrompt,
    clearTerminalStructuredPrompts,
  };
}

function withQueue(
  queues: PromptQueues,
  sessionId: string,
  queue: readonly StructuredPromptEnvelope[],
): PromptQueues {
  const next = new Map(queues);
  if (queue.length > 0) next.set(sessionId, queue);
  else next.delete(sessionId);
  return next;
}
