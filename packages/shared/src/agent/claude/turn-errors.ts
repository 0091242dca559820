import type { SDKAssistantMessageError, SDKMessage } from '@anthropic-ai/claude-agent-sdk';
import type { TypedError } from '@zentrove/core/messages/typed-error';

// What the user reads when a turn fails: what has happened and what can be done about it.

type Failure = Omit<TypedError, 'actions' | 'details'>;

const API_FAILURES: Record<SDKAssistantMessageError, Failure> = {
  authentication_failed: {
    code: 'invalid_api_key',
    title: 'Authentication Failed',
    message:
      'Your Anthropic API key was not accepted. Set ANTHROPIC_API_KEY to a valid key and start Zentrove again.',
    canRetry: false,
  },
  billing_error: {
    code: 'billing_error',
    title: 'Billing Error',
    message:
      'Your Anthropic account has no credit left. Check its billing page, then send your message again.',
    canRetry: false,
  },
  rate_limit: {
    code: 'rate_limited',
    title: 'Rate Limit Exceeded',
    message: 'Your Anthropic account has sent too many requests. Wait a minute before you go on.',
    canRetry: true,
    retryDelayMs: 5000,
  },
  server_error: {
    code: 'service_error',
    title: 'Service Error',
    message: 'The AI service is overloaded or has a problem of its own. Wait a minute before you go on.',
    canRetry: true,
    retryDelayMs: 2000,
  },
  max_output_tokens: {
    code: 'invalid_request',
    title: 'Response Too Long',
    message: 'The answer became longer than the model can write. Ask for less at a time.',
    canRetry: true,
    retryDelayMs: 1000,
  },
  invalid_request: {
    code: 'invalid_request',
    title: 'Invalid Request',
    message: 'The AI service did not accept this request. The details say why; a new session often helps.',
    canRetry: false,
  },
  unknown: {
    code: 'unknown_error',
    title: 'Unknown Error',
    message: 'The AI service could not be asked. The details say why.',
    canRetry: true,
    retryDelayMs: 2000,
  },
};

const MISSING_KEY: Failure = {
  code: 'invalid_credentials',
  title: 'No API Key',
  message:
    'Zentrove needs an Anthropic API key to answer. Set the environment variable ANTHROPIC_API_KEY and start Zentrove again.',
  canRetry: false,
};

const NO_CONNECTION: Failure = {
  code: 'network_error',
  title: 'Connection Error',
  message: 'The AI service could not be reached. Check your internet connection.',
  canRetry: true,
  retryDelayMs: 1000,
};

/** Describes a request that the AI service has refused or never got. The text is what the SDK says about it. */
export function describeApiError(code: SDKAssistantMessageError, text = ''): TypedError {
  if (text.startsWith('Not logged in')) return withDetails(MISSING_KEY);
  const isUnreachable = code === 'unknown' && /unable to connect|timed out/i.test(text);
  return withDetails(isUnreachable ? NO_CONNECTION : API_FAILURES[code], text);
}

/** Describes an agent process that could not start, or ended before its turn did. */
export function describeProcessFailure(error: unknown, errorOutput: string): TypedError {
  const failure: Failure = {
    code: 'unknown_error',
    title: 'Agent Stopped',
    message: 'The agent ended unexpectedly. If this happens again, start Zentrove again.',
    canRetry: true,
  };
  return withDetails(failure, error instanceof Error ? error.message : String(error), errorOutput.trim());
}

/** Describes a run that the SDK has given up. */
export function describeFailedRun(errors: string[]): TypedError {
  if (errors.some(isLostConversation)) {
    return withDetails({
      code: 'unknown_error',
      title: 'Conversation Lost',
      message: 'The agent no longer has the earlier messages of this session and goes on without them.',
      canRetry: true,
    });
  }
  const failure: Failure = {
    code: 'unknown_error',
    title: 'Agent Stopped',
    message: 'The agent could not finish. The details say why.',
    canRetry: true,
  };
  return withDetails(failure, ...errors);
}

/** True when the SDK cannot go on with a conversation because it has no record of it. */
export function hasLostConversation(message: SDKMessage): boolean {
  return (
    message.type === 'result' && message.subtype !== 'success' && message.errors.some(isLostConversation)
  );
}

function isLostConversation(error: string): boolean {
  return error.toLowerCase().includes('no conversation found with session id');
}

function withDetails(failure: Failure, ...texts: string[]): TypedError {
  const details = texts.filter(Boolean).map(hideSecrets);
  return { ...failure, actions: [], ...(details.length > 0 && { details }) };
}

/** A key with a character that no request can carry is quoted in the error text. */
function hideSecrets(text: string): string {
  const { ANTHROPIC_API_KEY, ANTHROPIC_AUTH_TOKEN, CLAUDE_CODE_OAUTH_TOKEN } = process.env;
  return [ANTHROPIC_API_KEY, ANTHROPIC_AUTH_TOKEN, CLAUDE_CODE_OAUTH_TOKEN].reduce<string>(
    (hidden, secret) => (secret ? hidden.replaceAll(secret, '•••') : hidden),
    text,
  );
}
