import type { BasePermissionRequest, Message, TokenUsage, TypedError } from '@zentrove/core';

export interface PermissionRequest extends BasePermissionRequest {
  sessionId: string;
}

/** What the host tells windows about a session, told apart by `type`. */
export type SessionEvent = { sessionId: string } & (
  | { type: 'text_delta'; delta: string; turnId?: string }
  | {
      type: 'text_complete';
      text: string;
      isIntermediate?: boolean;
      turnId?: string;
      parentToolUseId?: string;
      timestamp?: number;
    }
  | {
      type: 'tool_start';
      toolName: string;
      toolUseId: string;
      toolInput: Record<string, unknown>;
      toolIntent?: string;
      toolDisplayName?: string;
      turnId?: string;
      parentToolUseId?: string;
      timestamp?: number;
    }
  | {
      type: 'tool_result';
      toolUseId: string;
      toolName: string;
      result: string;
      isError?: boolean;
      turnId?: string;
      parentToolUseId?: string;
      timestamp?: number;
    }
  | { type: 'permission_request'; request: PermissionRequest }
  | { type: 'user_message'; message: Message; status: 'accepted'; optimisticMessageId?: string }
  | { type: 'title_generated'; title: string }
  | { type: 'error'; error: string; timestamp?: number }
  | { type: 'typed_error'; error: TypedError; timestamp?: number }
  | { type: 'interrupted'; message?: Message }
  | { type: 'complete'; tokenUsage?: TokenUsage }
);
