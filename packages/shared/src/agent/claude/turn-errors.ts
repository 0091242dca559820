import type { AgentEvent } from '@zentrove/core/agent/agent-event';
import { ERROR_DEFINITIONS, parseError } from '@zentrove/core/messages/parse-error';
import type { ErrorAction, ErrorCode, TypedError } from '@zentrove/core/messages/typed-error';
import type { LlmConnection } from '@zentrove/core/models/llm-connection-schema';
import { cutText } from '@zentrove/core/text/cut-text';
import { reasonOf } from '@zentrove/core/text/reason-of';
import { getLastApiError } from '../interceptor/last-api-error.ts';
import { hideAgentSecrets, type AgentVariables } from './agent-secrets.ts';
import { parseApiError, parseApiErrorFromDebugLog, type ApiErrorReport } from './api-error-log.ts';
import { blameEndpoint } from './endpoint-failure.ts';

// What the user reads when a turn fails: what has happened and what can be done about it.

type TypedErrorEvent = Extract<AgentEvent, { type: 'typed_error' }>;
type Failure = Omit<TypedError, 'originalError'>;

const SETTINGS: ErrorAction = { key: 's', label: 'Settings', action: 'settings' };
const RETRY: ErrorAction = { key: 'r', label: 'Retry', action: 'retry' };

const NO_CONNECTION: Failure = {
  code: 'network_error',
  title: 'Connection Error',
  message: 'Unable to connect to the API server. Check your internet connection.',
  details: [
    'Verify your network connection is active',
    'Check if the API endpoint is accessible',
    'Firewall or VPN may be blocking the connection',
  ],
  actions: [RETRY],
  canRetry: true,
  retryDelayMs: 2000,
};

const UNKNOWN: Failure = {
  code: 'unknown_error',
  title: 'Unknown Error',
  message: 'An unexpected error occurred.',
  details: ['This may be a temporary issue', 'Check your network connection'],
  actions: [RETRY],
  canRetry: true,
  retryDelayMs: 2000,
};

const INVALID_REQUEST: Failure = {
  code: 'invalid_request',
  title: 'Invalid Request',
  message: 'The API rejected this request.',
  details: [
    'Try removing any attachments and resending',
    'Check if images are in a supported format (PNG, JPEG, GIF, WebP)',
  ],
  actions: [RETRY],
  canRetry: true,
  retryDelayMs: 1000,
};

/** To send it again would fail again. */
const TOO_LONG: Failure = {
  code: 'invalid_request',
  title: 'Conversation Too Long',
  message:
    'This conversation is longer than the model can read. Send "/compact" to shorten it, or start a new chat.',
  actions: [],
  canRetry: false,
};

const UNPAID: Failure = {
  code: 'billing_error',
  title: 'Billing Error',
  message: 'Your account has a billing issue.',
  details: ['Check your Anthropic account billing status'],
  actions: [{ key: 's', label: 'Update credentials', action: 'settings' }],
  canRetry: false,
};

/** By the SDK's own codes. */
const API_FAILURES: ReadonlyMap<string, Failure> = new Map<string, Failure>([
  [
    'authentication_failed',
    {
      code: 'invalid_api_key',
      title: 'Authentication Failed',
      message: 'Unable to authenticate with Anthropic. Your API key may be invalid or expired.',
      details: ['Check your API key in settings', 'Ensure your API key has not been revoked'],
      actions: [SETTINGS, RETRY],
      canRetry: true,
      retryDelayMs: 1000,
    },
  ],
  ['billing_error', UNPAID],
  [
    'rate_limit',
    {
      code: 'rate_limited',
      title: 'Rate Limit Exceeded',
      message: 'Too many requests. Please wait a moment before trying again.',
      details: ['Rate limits reset after a short period', 'Consider upgrading your plan for higher limits'],
      actions: [RETRY],
      canRetry: true,
      retryDelayMs: 5000,
    },
  ],
  [
    'max_output_tokens',
    {
      code: 'invalid_request',
      title: 'Response Too Long',
      message: 'Claude hit its output token limit for this request.',
      details: [
        'Try a narrower question or split the task into smaller steps',
        'Retry after reducing response scope',
      ],
      actions: [RETRY],
      canRetry: true,
      retryDelayMs: 1000,
    },
  ],
  ['invalid_request', INVALID_REQUEST],
  ['server_error', NO_CONNECTION],
]);

const SERVICE_ERROR: Failure = { code: 'service_error', ...ERROR_DEFINITIONS.service_error };

const NOT_LOGGED_IN = 'Not logged in';
const MISSING_KEY: Failure = {
  code: 'invalid_credentials',
  title: 'No API Key',
  message:
    'Zentrove has no connection to an AI service. Add one in the settings, under “AI”, or start it with the environment variable ANTHROPIC_API_KEY.',
  actions: [{ key: 's', label: 'Update credentials', action: 'settings' }],
  canRetry: false,
};

/** The keys of a connection are all that its agents get, so a variable would not help. */
const SIGNED_OUT: Failure = {
  ...MISSING_KEY,
  title: 'Not Signed In',
  message:
    'The connection of this session has no key, or its sign-in has ended. Sign in again in the settings.',
};

const REFUSED_SIGN_IN: Failure = { code: 'expired_oauth_token', ...ERROR_DEFINITIONS.expired_oauth_token };

interface SDKErrorContext {
  /** What the SDK says about it. */
  text?: string;
  /** That of the conversation, whose debug log may say more. */
  sdkSessionId?: string;
  /** The session's folder, by which the agent's process notes what the service has said. */
  sessionDir?: string;
  environment?: AgentVariables;
}

/** Describes a request that the AI service has refused or never got, by the SDK's code for it. */
export async function mapSDKErrorToTypedError(
  code: string,
  { text, sdkSessionId, sessionDir, environment }: SDKErrorContext = {},
): Promise<TypedErrorEvent> {
  const hasConnection = environment !== undefined && 'ANTHROPIC_API_KEY' in environment;
  if (hasConnection && text?.startsWith(NOT_LOGGED_IN)) {
    // The SDK says the same of a sign-in that was refused.
    const error = environment.CLAUDE_CODE_OAUTH_TOKEN ? REFUSED_SIGN_IN : SIGNED_OUT;
    return { type: 'typed_error', error: { ...error } };
  }
  const report =
    (await parseApiErrorFromDebugLog(sdkSessionId, environment?.CLAUDE_CONFIG_DIR)) ?? parseSDKText(text);
  const error = blameEndpoint(describeApiError(code, text, report), environment);
  if (error.code !== 'billing_error')
    return { type: 'typed_error', error: withoutSecrets(error, environment) };
  // The SDK has a few words of its own for whatever the service has said.
  const reason = getLastApiError(sessionDir)?.message ?? report?.message;
  return { type: 'typed_error', error: withoutSecrets(quoteService(error, reason), environment) };
}

/** Only the service knows whether credit, a card or a limit is at fault, and where that can be mended. */
function quoteService(error: TypedError, reason = ''): TypedError {
  const words = cutText(reason.trim(), QUOTE_LENGTH);
  return words ? { ...error, message: `${error.message} The AI service says: “${words}”` } : error;
}

const QUOTE_LENGTH = 300;

/** @param report what the service itself has said, when it is known apart from the text */
export function describeApiError(
  code: string,
  text = '',
  report: ApiErrorReport | undefined = parseSDKText(text),
): TypedError {
  const failure = findFailure(code, text, report);
  if (failure !== INVALID_REQUEST && failure !== UNKNOWN) return { ...failure };
  const { errorType, message, requestId } = report ?? {};
  const lines = [
    message && `Error: ${message}`,
    errorType && `Type: ${errorType}`,
    requestId && `Request ID: ${requestId}`,
  ].filter((line) => line !== undefined);
  return { ...failure, details: [...lines, ...(failure.details ?? [])] };
}

function findFailure(code: string, text: string, report?: ApiErrorReport): Failure {
  if (text.startsWith(NOT_LOGGED_IN)) return MISSING_KEY;
  if (text.startsWith('Prompt is too long')) return TOO_LONG;
  if (/^API Error: 402\b/.test(text)) return UNPAID;
  // The service has answered, so neither the net nor the account is to blame.
  if (/^API Error: (?:Repeated )?5\d\d\b/.test(text)) return SERVICE_ERROR;
  // It says when the limit of a subscription ends, which may be hours away.
  const limit = API_FAILURES.get(code);
  if (code === 'rate_limit' && limit && /\bresets?\b/i.test(text)) {
    return { ...limit, details: [text] };
  }
  if (limit) return limit;
  if (/unable to connect|timed out|: terminated$|socket|ECONN/i.test(text)) return NO_CONNECTION;
  return report?.errorType === 'invalid_request_error' ? INVALID_REQUEST : UNKNOWN;
}

function parseSDKText(text = ''): ApiErrorReport | undefined {
  const message = text.replace(/^API Error: /, '');
  return parseApiError(text) ?? (message ? { message } : undefined);
}

/** Describes what the service or the account has refused. Gives nothing for failures of another kind. */
export function describeRefusal(error: unknown, environment?: AgentVariables): TypedError | undefined {
  const text = reasonOf(error);
  const isRefusal =
    /(?<![\w.])(?:401|402|429)(?!\w|\.\d)/.test(text) ||
    /unauthorized|authentication failed|invalid api key|invalid x-api-key/i.test(text) ||
    /rate limit|too many requests|payment required|billing/i.test(text);
  return isRefusal ? withoutSecrets(parseError(new Error(text)), environment) : undefined;
}

/** What `runErrorDiagnostics` has found. */
type Diagnosis = Pick<TypedError, 'code' | 'message'> & { title: string; details: string[] };

/**
 * Describes an agent's process that has ended before its turn.
 *
 * @param errorOutput the last that the process has said
 */
export function describeProcessExit(
  { code, title, message, details }: Diagnosis,
  error: unknown,
  errorOutput = '',
  environment?: AgentVariables,
): TypedError {
  const failure: TypedError = {
    code,
    title,
    message,
    details: errorOutput ? [...details, `SDK stderr: ${errorOutput}`] : details,
    actions: findExitActions(code),
    canRetry: code !== 'billing_error' && code !== 'invalid_credentials',
    retryDelayMs: 1000,
    originalError: errorOutput || reasonOf(error),
  };
  return withoutSecrets(failure, environment);
}

function findExitActions(code: ErrorCode): ErrorAction[] {
  switch (code) {
    case 'token_expired':
    case 'mcp_unreachable':
      return [{ key: 'w', label: 'Open workspace menu', command: '/workspace' }, RETRY];
    case 'invalid_credentials':
    case 'billing_error':
      return [{ key: 's', label: 'Update credentials', command: '/settings', action: 'settings' }];
    default:
      return [RETRY, { key: 's', label: 'Check settings', command: '/settings', action: 'settings' }];
  }
}

/** Tells which sign-in the diagnostics have to test: that of the session's own connection. */
export function getDiagnosticAuthType(
  connection: Pick<LlmConnection, 'authType'> | null | undefined,
): 'api_key' | 'oauth_token' | undefined {
  switch (connection?.authType) {
    case 'api_key':
    case 'api_key_with_endpoint':
    case 'bearer_token':
      return 'api_key';
    case 'oauth':
      return 'oauth_token';
    default:
      return undefined;
  }
}

/** Tells of a failure outside the SDK, as when its options could not be put together. */
export function describeUnexpectedFailure(error: unknown, environment?: AgentVariables): AgentEvent {
  const typed = parseError(error);
  return typed.code === 'unknown_error'
    ? { type: 'error', message: hideAgentSecrets(reasonOf(error), environment) }
    : { type: 'typed_error', error: withoutSecrets(typed, environment) };
}

/** True when the SDK cannot go on with a conversation because it has no record of it. */
export function isLostConversation(text: string): boolean {
  return /no conversation found with session id/i.test(text);
}

function withoutSecrets(error: TypedError, environment?: AgentVariables): TypedError {
  const { message, details, originalError } = error;
  const hide = (text: string) => hideAgentSecrets(text, environment);
  return {
    ...error,
    message: hide(message),
    ...(details && { details: details.map(hide) }),
    ...(originalError !== undefined && { originalError: hide(originalError) }),
  };
}
