import type { TypedError } from '../messages/typed-error.ts';

/**
 * What an agent tells about one turn, in order. A turn ends with its first "complete". `turnId` is the model
 * response that an event belongs to; `parentToolUseId` is set for what happens inside a sub-agent.
 */
export type AgentEvent =
  | { type: 'text_delta'; text: string; turnId?: string }
  | {
      type: 'text_complete';
      text: string;
      /** True when the model went on to call tools, false for its answer. */
      isIntermediate: boolean;
      turnId?: string;
      parentToolUseId?: string;
    }
  | {
      /** Told twice for most calls: at first without the input, which is still being written. */
      type: 'tool_start';
      toolName: string;
      toolUseId: string;
      input: Record<string, unknown>;
      intent?: string;
      turnId?: string;
      parentToolUseId?: string;
    }
  | {
      type: 'tool_result';
      toolUseId: string;
      toolName?: string;
      result: string;
      isError: boolean;
      turnId?: string;
      parentToolUseId?: string;
    }
  | { type: 'typed_error'; error: TypedError }
  | { type: 'complete'; usage?: TurnUsage };

export interface TurnUsage {
  /** The size of the context that the last request of the turn has sent. */
  inputTokens: number;
  outputTokens: number;
  cacheReadTokens: number;
  cacheCreationTokens: number;
  costUsd: number;
  contextWindow?: number;
}
