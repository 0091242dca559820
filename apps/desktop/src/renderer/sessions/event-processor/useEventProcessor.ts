import { useState } from 'react';
import type { Session } from '#contract';
import { captureException } from '../../environment/crash-reporting.ts';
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
      captureAgentError(event);
      if (state.streaming) streamingStates.set(sessionId, state.streaming);
      else streamingStates.delete(sessionId);
      return { session: state.session, effects };
    },
    getStreamingState: (sessionId: string) => streamingStates.get(sessionId) ?? null,
    clearStreamingState(sessionId: string): void {
      streamingStates.delete(sessionId);
    },
  };
}

/** Reports that an agent has failed. The error's details may hold words or paths of the user, so they stay here. */
function captureAgentError(event: AgentEvent): void {
  const { sessionId } = event;
  if (event.type === 'error') {
    captureException(new Error(event.error), { tags: { errorSource: 'agent' }, extra: { sessionId } });
  } else if (event.type === 'typed_error') {
    const { title, message, code, canRetry } = event.error;
    captureException(new Error(`${title || 'Agent Error'}: ${message}`), {
      tags: { errorSource: 'agent', errorCode: code || 'unknown' },
      extra: { sessionId, canRetry },
    });
  }
}
