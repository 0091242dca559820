/** What an entry of a transcript is. "status" and "warning" lines live in windows only and are never stored. */
export type MessageRole =
  | 'user'
  | 'assistant'
  | 'tool'
  | 'error'
  | 'status'
  | 'info'
  | 'warning'
  | 'plan'
  | 'auth-request';

export type ToolStatus = 'pending' | 'executing' | 'completed' | 'error' | 'backgrounded';

/** One entry of a session's transcript. Times are milliseconds since the epoch. */
export interface Message {
  id: string;
  role: MessageRole;
  content: string;
  timestamp: number;

  /** Window only: text of the assistant that is still arriving. */
  isStreaming?: boolean;
  /** Window only: not yet confirmed by the host, or not yet final. */
  isPending?: boolean;

  toolName?: string;
  /** The model's own id of a tool call; start, result and progress are matched by it. */
  toolUseId?: string;
  toolInput?: Record<string, unknown>;
  toolResult?: string;
  toolStatus?: ToolStatus;
  toolIntent?: string;
  toolDisplayName?: string;
  parentToolUseId?: string;
  isError?: boolean;

  /** Assistant text between the tool calls of one turn, as opposed to the turn's answer. */
  isIntermediate?: boolean;
  /** The id of the model response that this entry belongs to. */
  turnId?: string;

  errorCode?: string;
  errorTitle?: string;
  errorDetails?: string[];
  errorOriginal?: string;
  errorCanRetry?: boolean;
}

/** The size of the context and the cost of a session so far. */
export interface TokenUsage {
  inputTokens: number;
  outputTokens: number;
  totalTokens: number;
  contextTokens: number;
  costUsd: number;
  cacheReadTokens?: number;
  cacheCreationTokens?: number;
  contextWindow?: number;
}

export interface ErrorAction {
  key: string;
  label: string;
  command?: '/settings' | '/workspace';
  action?: 'settings' | 'reauth' | 'retry';
}

/** A failure that tells the user what happened and what can be done about it. */
export interface TypedError {
  code: string;
  title?: string;
  message: string;
  details?: string[];
  actions: ErrorAction[];
  canRetry: boolean;
  retryDelayMs?: number;
  originalError?: string;
}

/** What an entry of the transcript holds of a typed error, on the host as in windows. */
export function describeTypedError({ code, title, message, details, originalError, canRetry }: TypedError) {
  return {
    content: title ? `${title}: ${message}` : message,
    errorCode: code,
    errorTitle: title,
    errorDetails: details,
    errorOriginal: originalError,
    errorCanRetry: canRetry,
  } satisfies Partial<Message>;
}

export function generateMessageId(): string {
  return `msg-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`;
}
