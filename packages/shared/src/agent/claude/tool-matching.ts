import type { AgentEvent } from '@zentrove/core/agent/agent-event';
import { isRecord } from '@zentrove/core/json/is-record';

type ToolStart = Extract<AgentEvent, { type: 'tool_start' }>;
type ToolResult = Extract<AgentEvent, { type: 'tool_result' }>;

/** The names of a turn's tool calls by id. A result comes with the id alone. */
export type ToolIndex = Map<string, string>;

interface ToolUseBlock {
  id: string;
  name: string;
  input: unknown;
}

interface ToolResultBlock {
  tool_use_id: string;
  content?: unknown;
  is_error?: boolean;
}

/** Gives the start of a call, and gives it again once the input is known; else nothing. */
export function extractToolStart(
  { id, name, input }: ToolUseBlock,
  index: ToolIndex,
  context: Pick<ToolStart, 'turnId' | 'parentToolUseId'>,
): ToolStart[] {
  const knownInput = isRecord(input) ? input : {};
  if (index.has(id) && Object.keys(knownInput).length === 0) return [];
  // The SDK lists its sub-agent tool as "Task", but the model calls it "Agent".
  const toolName = name === 'Agent' ? 'Task' : name;
  index.set(id, toolName);
  const { description } = knownInput;
  const intent = toolName === 'Bash' && typeof description === 'string' ? description : undefined;
  return [{ type: 'tool_start', toolName, toolUseId: id, input: knownInput, intent, ...context }];
}

export function extractToolResult(
  { tool_use_id, content, is_error = false }: ToolResultBlock,
  index: ToolIndex,
  context: Pick<ToolResult, 'turnId' | 'parentToolUseId'>,
): ToolResult {
  return {
    type: 'tool_result',
    toolUseId: tool_use_id,
    toolName: index.get(tool_use_id),
    result: serializeResult(content),
    isError: is_error,
    ...context,
  };
}

function serializeResult(content: unknown): string {
  if (typeof content === 'string') return content;
  return content === undefined ? '' : JSON.stringify(content, null, 2);
}
