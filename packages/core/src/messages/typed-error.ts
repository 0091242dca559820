import type { Message } from './message.ts';

export type ErrorCode =
  | 'invalid_api_key'
  | 'invalid_credentials'
  | 'expired_oauth_token'
  | 'token_expired'
  | 'rate_limited'
  | 'service_error'
  | 'service_unavailable'
  | 'network_error'
  | 'mcp_auth_required'
  | 'mcp_unreachable'
  | 'billing_error'
  | 'model_no_tool_support'
  | 'invalid_model'
  | 'data_policy_error'
  | 'invalid_request'
  | 'image_too_large'
  | 'provider_error'
  | 'unknown_error';

export interface ErrorAction {
  key: 's' | 'r' | 'w';
  label: string;
  command?: '/settings' | '/workspace';
  action?: 'settings' | 'reauth' | 'retry';
}

/** A failure that tells the user what happened and what can be done about it. */
export interface TypedError {
  code: ErrorCode;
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
