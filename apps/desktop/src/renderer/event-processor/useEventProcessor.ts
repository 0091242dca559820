import { useState } from 'react';
import type { Session } from '#contract';
import { createEmptySession } from './messages.ts';
import { processEvent } from './processor.ts';
import type { AgentEvent, Effect, StreamingState } from './types.ts';

/** Applies events one after another and keeps each session's arriving text from one to the next. */
export function useEventProcessor() {
  return useState(createEventProcessor)[0];
}

function createEventProcessor() {
  const streamingStates = new Map<string, StreamingState>();
  return {
    processAgentEvent(
      event: AgentEvent,
      currentSession: Session | null,
      workspaceId: string,
    ): { session: Session; effects: Effect[] } {
      const { sessionId } = event;
      const session = currentSession ?? createEmptySession(sessionId, workspaceId);
      const { state, effects } = processEvent(
        { session, streaming: streamingStates.get(sessionId) ?? null },
        event,
      );
      if (state.streaming) streamingStates.set(sessionId, state.streaming);
      else streamingStates.delete(sessionId);
      return { session: state.session, effects };
    },
  };
}
