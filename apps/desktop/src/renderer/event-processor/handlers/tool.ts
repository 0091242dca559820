import type { Message, Session } from '#contract';
import { appendMessage, findToolMessage, generateMessageId, updateMessageAt } from '../messages.ts';
import type { EventOf, SessionState } from '../types.ts';

/** What the agent's tools say when their output was fine but too long, and went into a file instead. */
const SAVED_OUTPUT = ['Output has been saved to', 'Full output saved to'];
const TOOLS_WITH_CHILDREN = ['Task', 'TaskOutput'];

export function handleToolStart(state: SessionState, event: EventOf<'tool_start'>): SessionState {
  const { session } = state;
  const call = {
    toolInput: event.toolInput,
    toolIntent: event.toolIntent,
    toolDisplayName: event.toolDisplayName,
    turnId: event.turnId,
    parentToolUseId: event.parentToolUseId,
  };
  // A call is told twice when its input came late; its result may even have come first.
  const index = findToolMessage(session.messages, event.toolUseId);
  if (index !== -1) return { ...state, session: updateMessageAt(session, index, call) };
  const started = createToolMessage(event, { ...call, toolStatus: 'executing' });
  return { ...state, session: appendMessage(session, started) };
}

export function handleToolResult(state: SessionState, event: EventOf<'tool_result'>): SessionState {
  const { session } = state;
  const isSavedOutput = event.isError && SAVED_OUTPUT.some((marker) => event.result.includes(marker));
  const outcome: Partial<Message> = {
    toolResult: event.result,
    toolStatus: 'completed',
    isError: isSavedOutput ? false : event.isError,
    errorCode: isSavedOutput ? 'response_too_large' : undefined,
  };
  const index = findToolMessage(session.messages, event.toolUseId);
  const message = session.messages[index];
  if (!message) {
    const { turnId, parentToolUseId } = event;
    const added = createToolMessage(event, { ...outcome, turnId, parentToolUseId });
    return { ...state, session: appendMessage(session, added) };
  }
  const updated = updateMessageAt(session, index, outcome);
  const hasChildren = TOOLS_WITH_CHILDREN.includes(message.toolName ?? '');
  return { ...state, session: hasChildren ? completeChildren(updated, event.toolUseId) : updated };
}

function createToolMessage(
  { toolUseId, toolName, timestamp }: EventOf<'tool_start'> | EventOf<'tool_result'>,
  fields: Partial<Message>,
): Message {
  return {
    id: generateMessageId(),
    role: 'tool',
    content: '',
    timestamp: timestamp ?? Date.now(),
    toolUseId,
    toolName,
    ...fields,
  };
}

/** The results of a sub-agent's own tools may never arrive; once it has answered, none of them runs. */
function completeChildren(session: Session, parentToolUseId: string): Session {
  const isUnfinishedChild = (message: Message) =>
    message.parentToolUseId === parentToolUseId &&
    message.toolStatus !== 'completed' &&
    message.toolStatus !== 'error';
  if (!session.messages.some(isUnfinishedChild)) return session;
  return {
    ...session,
    messages: session.messages.map((message) =>
      isUnfinishedChild(message)
        ? { ...message, toolStatus: 'completed', toolResult: message.toolResult ?? '' }
        : message,
    ),
  };
}
