import type { McpServerStatus } from '@anthropic-ai/claude-agent-sdk';
import type { TypedError } from '@zentrove/core/messages/typed-error';

export interface McpConnectionValidationResult {
  success: boolean;
  error?: string;
  errorType?: Exclude<McpServerStatus['status'], 'connected'> | 'unknown';
  serverInfo?: { name: string; version: string };
  /** The names of the server's tools. */
  tools?: string[];
  typedError?: TypedError;
}

export function getValidationErrorMessage(
  { error, errorType }: Pick<McpConnectionValidationResult, 'error' | 'errorType'>,
  { transport }: { transport?: string } = {},
): string {
  if (error) return error;
  switch (errorType) {
    case 'failed':
      return transport === 'stdio'
        ? 'Server process not running or failed to start.'
        : 'Server unreachable - check the URL and your network.';
    case 'needs-auth':
      return 'Authentication expired or was revoked.';
    case 'pending':
      return 'Connection is still pending - try again.';
    default:
      return 'Connection failed - check source configuration.';
  }
}
