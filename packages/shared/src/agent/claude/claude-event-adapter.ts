import type {
  SDKAssistantMessage,
  SDKMessage,
  SDKPartialAssistantMessage,
  SDKResultMessage,
  SDKUserMessage,
} from '@anthropic-ai/claude-agent-sdk';
import type { AgentEvent, TurnUsage } from '@zentrove/core/agent/agent-event';
import { extractToolResult, extractToolStart, type ToolIndex } from './tool-matching.ts';
import { describeApiError, describeFailedRun } from './turn-errors.ts';

/** Turns the messages that the Claude Agent SDK sends during a turn into agent events. */
export class ClaudeEventAdapter {
  #turnId?: string;
  #toolIndex: ToolIndex = new Map();
  /** Text of the current model response. What follows tells whether it is commentary or the answer. */
  #pendingText = '';
  #contextUsage?: Omit<TurnUsage, 'outputTokens' | 'costUsd'>;

  startTurn(): void {
    this.#turnId = undefined;
    this.#toolIndex = new Map();
    this.#pendingText = '';
    this.#contextUsage = undefined;
  }

  adapt(message: SDKMessage): AgentEvent[] {
    switch (message.type) {
      case 'stream_event':
        return this.#adaptStreamEvent(message);
      case 'assistant':
        return this.#adaptAssistantMessage(message);
      case 'user':
        return this.#adaptUserMessage(message);
      case 'result':
        return [...this.#releaseText(false), ...this.#adaptResult(message)];
      case 'system':
        // The SDK would go on for minutes, but a key that was refused is refused again.
        return message.subtype === 'api_retry' && message.error === 'authentication_failed'
          ? [{ type: 'typed_error', error: describeApiError(message.error) }, { type: 'complete' }]
          : [];
      default:
        return [];
    }
  }

  #adaptStreamEvent({ event, parent_tool_use_id }: SDKPartialAssistantMessage): AgentEvent[] {
    if (event.type === 'message_start') this.#turnId = event.message.id;
    if (event.type === 'message_delta') return this.#releaseText(event.delta.stop_reason === 'tool_use');
    if (event.type === 'content_block_delta' && event.delta.type === 'text_delta') {
      return [{ type: 'text_delta', text: event.delta.text, turnId: this.#turnId }];
    }
    if (event.type === 'content_block_start' && event.content_block.type === 'tool_use') {
      const context = this.#contextOf(parent_tool_use_id);
      // A text before a call is commentary. It is told first, so that transcripts keep the order of the response.
      return [...this.#releaseText(true), ...extractToolStart(event.content_block, this.#toolIndex, context)];
    }
    return [];
  }

  /** The SDK sends one such message for each block of a model response. */
  #adaptAssistantMessage({ message, error, parent_tool_use_id }: SDKAssistantMessage): AgentEvent[] {
    const text = message.content.map((block) => (block.type === 'text' ? block.text : '')).join('');
    if (error) return [{ type: 'typed_error', error: describeApiError(error, text) }];

    const context = this.#contextOf(parent_tool_use_id);
    const starts = message.content.flatMap((block) =>
      block.type === 'tool_use' ? extractToolStart(block, this.#toolIndex, context) : [],
    );
    if (parent_tool_use_id) {
      return text ? [{ type: 'text_complete', text, isIntermediate: true, ...context }, ...starts] : starts;
    }
    this.#pendingText += text;
    const cacheReadTokens = message.usage.cache_read_input_tokens ?? 0;
    const cacheCreationTokens = message.usage.cache_creation_input_tokens ?? 0;
    const inputTokens = message.usage.input_tokens + cacheReadTokens + cacheCreationTokens;
    this.#contextUsage = { inputTokens, cacheReadTokens, cacheCreationTokens };
    return starts.length > 0 ? [...this.#releaseText(true), ...starts] : [];
  }

  #adaptUserMessage({ message, parent_tool_use_id }: SDKUserMessage): AgentEvent[] {
    if (typeof message.content === 'string') return [];
    const context = this.#contextOf(parent_tool_use_id);
    const results = message.content.flatMap((block) =>
      block.type === 'tool_result' ? [extractToolResult(block, this.#toolIndex, context)] : [],
    );
    // A response that did not come as a stream has no end of its own.
    return parent_tool_use_id ? results : [...this.#releaseText(true), ...results];
  }

  #adaptResult(message: SDKResultMessage): AgentEvent[] {
    const { usage, total_cost_usd: costUsd, modelUsage } = message;
    const complete: AgentEvent = {
      type: 'complete',
      usage: {
        inputTokens: usage.input_tokens + usage.cache_read_input_tokens + usage.cache_creation_input_tokens,
        cacheReadTokens: usage.cache_read_input_tokens,
        cacheCreationTokens: usage.cache_creation_input_tokens,
        ...this.#contextUsage,
        outputTokens: usage.output_tokens,
        costUsd,
        contextWindow: Object.values(modelUsage)[0]?.contextWindow,
      },
    };
    if (message.subtype === 'success') return [complete];
    return [{ type: 'typed_error', error: describeFailedRun(message.errors) }, complete];
  }

  #releaseText(isIntermediate: boolean): AgentEvent[] {
    const text = this.#pendingText;
    this.#pendingText = '';
    return text ? [{ type: 'text_complete', text, isIntermediate, turnId: this.#turnId }] : [];
  }

  #contextOf(parentToolUseId: string | null) {
    return { turnId: this.#turnId, ...(parentToolUseId && { parentToolUseId }) };
  }
}
