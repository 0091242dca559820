import type { AgentEvent, TurnUsage } from '@zentrove/core/agent/agent-event';
import { cutText } from '@zentrove/core/text/cut-text';
import { describeToolResult, describeTypedError, type TokenUsage } from '#contract';
import type { HeldSessions } from '../held-sessions.ts';
import type { ManagedSession } from '../managed-session.ts';
import {
  addMessage,
  createMessage,
  endOpenTools,
  endToolsOfSubAgent,
  findToolCall,
  updateMessage,
} from '../transcript.ts';

const MAX_RESULT_LENGTH = 200_000;
const ARRIVING = { role: 'assistant', isStreaming: true, isPending: true } as const;

/** Writes an event of the running turn into the session and tells the windows, which keep the same copy. */
export function processAgentEvent(session: ManagedSession, event: AgentEvent, sessions: HeldSessions): void {
  const { events } = sessions;
  switch (event.type) {
    case 'text_delta': {
      const { text, turnId } = event;
      const { arrivingText } = session;
      session.arrivingText =
        arrivingText && arrivingText.turnId === turnId
          ? { ...arrivingText, content: arrivingText.content + text }
          : createMessage(session, { ...ARRIVING, content: text, turnId });
      events.sendText(session, text, turnId);
      return;
    }
    case 'text_complete': {
      const { type, text, ...fields } = event;
      const arrived = event.parentToolUseId ? undefined : session.arrivingText;
      if (arrived) session.arrivingText = undefined;
      const { timestamp } = addMessage(session, {
        id: arrived?.id,
        role: 'assistant',
        content: text,
        ...fields,
      });
      events.send(session, { type, text, ...fields, timestamp });
      if (!event.isIntermediate) sessions.changeSession(session, { lastMessageAt: timestamp });
      return;
    }
    case 'tool_start': {
      const { type, toolName, toolUseId, input, intent, turnId, parentToolUseId } = event;
      const call = { toolName, toolUseId, toolInput: input, toolIntent: intent, turnId, parentToolUseId };
      const known = findToolCall(session, toolUseId);
      const { timestamp } = known
        ? updateMessage(session, known, call)
        : addMessage(session, {
            role: 'tool',
            content: `Running ${toolName}...`,
            toolStatus: 'executing',
            ...call,
          });
      events.send(session, { type, ...call, timestamp });
      return;
    }
    case 'tool_result': {
      const { type, toolName = 'unknown', isError, toolUseId, turnId, parentToolUseId } = event;
      const result = shortenResult(event.result);
      const outcome = { content: result, ...describeToolResult(result, isError) };
      const known = findToolCall(session, toolUseId);
      if (toolName === 'Task' || toolName === 'TaskOutput') endToolsOfSubAgent(session, toolUseId);
      const { timestamp } = known
        ? updateMessage(session, known, outcome)
        : addMessage(session, { role: 'tool', toolName, toolUseId, turnId, parentToolUseId, ...outcome });
      events.send(session, {
        type,
        toolUseId,
        toolName,
        result,
        isError,
        turnId,
        parentToolUseId,
        timestamp,
      });
      return;
    }
    case 'typed_error': {
      const { error } = event;
      keepArrivedText(session, sessions);
      endOpenTools(session, { toolStatus: 'error', toolResult: 'Error occurred', isError: true });
      const { timestamp } = addMessage(session, { role: 'error', ...describeTypedError(error) });
      events.send(session, { type: 'typed_error', error, timestamp });
      return;
    }
    case 'complete':
      keepArrivedText(session, sessions);
      endOpenTools(session, { toolStatus: 'completed', content: '' });
      if (event.usage) session.tokenUsage = addUsage(session.tokenUsage, event.usage);
  }
}

/** Makes a message of a text whose end will not come. People have read it, so it stays. */
export function keepArrivedText(session: ManagedSession, sessions: HeldSessions): void {
  if (!session.arrivingText) return;
  const { content: text, turnId } = session.arrivingText;
  processAgentEvent(session, { type: 'text_complete', isIntermediate: false, text, turnId }, sessions);
}

function shortenResult(result: string): string {
  if (result.length <= MAX_RESULT_LENGTH) return result;
  const total = result.length.toLocaleString('en-US');
  return `${cutText(result, MAX_RESULT_LENGTH)}\n\n[Truncated for storage: ${total} chars total]`;
}

/** The context's size is that of the last turn; output and cost add up. */
function addUsage(
  before: TokenUsage | undefined,
  { outputTokens, costUsd, ...latest }: TurnUsage,
): TokenUsage {
  const outputTotal = (before?.outputTokens ?? 0) + outputTokens;
  return {
    contextTokens: 0,
    ...latest,
    contextWindow: latest.contextWindow ?? before?.contextWindow,
    outputTokens: outputTotal,
    totalTokens: latest.inputTokens + outputTotal,
    costUsd: (before?.costUsd ?? 0) + costUsd,
  };
}
