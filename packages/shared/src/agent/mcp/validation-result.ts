import type { McpServerStatus } from '@anthropic-ai/claude-agent-sdk';
import type { TypedError } from '@zentrove/core/messages/typed-error';
import {
  describeInvalidProperties,
  findInvalidToolProperties,
  type InvalidProperty,
  type ToolDescription,
} from './tool-schemas.ts';

export interface McpConnectionValidationResult {
  success: boolean;
  error?: string;
  errorType?: Exclude<McpServerStatus['status'], 'connected'> | 'invalid-schema' | 'unknown';
  serverInfo?: { name: string; version: string };
  /** The names of the server's tools. */
  tools?: string[];
  invalidProperties?: InvalidProperty[];
  typedError?: TypedError;
}

/** Judges a server that answers by the tools that it has. */
export function judgeTools(
  tools: ToolDescription[],
  serverInfo: McpConnectionValidationResult['serverInfo'],
): McpConnectionValidationResult {
  const names = tools.map(({ name }) => name);
  const invalidProperties = findInvalidToolProperties(tools);
  if (invalidProperties.length === 0) return { success: true, serverInfo, tools: names };
  return {
    success: false,
    error: describeInvalidProperties(invalidProperties),
    errorType: 'invalid-schema',
    serverInfo,
    invalidProperties,
    tools: names,
  };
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
    case 'invalid-schema':
      return 'Server has tools with invalid property names.';
    default:
      return 'Connection failed - check source configuration.';
  }
}
