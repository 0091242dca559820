import type { AuthState, SetupNeeds } from '@zentrove/core/auth/auth-state';
import type { CredentialHealthStatus } from '@zentrove/core/credentials/credential-health';
import type { KeyHeader } from '@zentrove/core/models/key-header';
import type { LlmConnection, LlmConnectionWithStatus } from '@zentrove/core/models/llm-connection';
import type { Outcome } from '../outcome.ts';
import { request } from './row.ts';

export type OAuthResult = Outcome;
/** The tokens stay in the host, which keeps them for the connection. */
export type ClaudeOAuthResult = Outcome;
export type ManagedAuthResult = Outcome;

export interface McpValidationResult extends Outcome {
  /** The names of the server's tools. */
  tools?: string[];
}

/** How the agent reaches its model: by what the maker of the app offers, a key of the user's own, or his subscription. */
export type ApiSetupMethod = 'managed_anthropic' | 'anthropic_api_key' | 'claude_oauth';

/** The model access that the maker of the app offers, if any. */
export interface ManagedAnthropicConfig {
  enabled: boolean;
  baseUrl?: string;
  connectionName?: string;
}

export interface ManagedAuthStatus {
  is_managed: boolean;
  user_email: string | null;
}

/** Creates a connection or changes one. An absent field stays as it is, null clears it. */
export interface LlmConnectionSetup {
  slug: string;
  name?: string;
  /** The key that the user has typed in. It goes to the credential store and never comes back. */
  credential?: string;
  baseUrl?: string | null;
  defaultModel?: string | null;
  models?: string[] | null;
  /** Belongs to the base URL: what the test of the key has found there. */
  keyHeader?: KeyHeader;
}

export interface KeyTestResult extends Outcome {
  /** The only header in which the service takes the key. Absent where it may stand in both. */
  keyHeader?: KeyHeader;
}

/** What windows may tell the product analytics. */
export type AnalyticsUiEvent =
  | { type: 'desktop_onboarding_started'; properties: { is_existing_user: boolean } }
  | { type: 'desktop_onboarding_step_viewed'; properties: { step: string } }
  | { type: 'desktop_onboarding_completed'; properties: { final_method: string } };

/** Sign-ins and the connections to models. No secret ever travels to a window. */
export const ACCOUNT_CHANNELS = {
  // These ask in a dialog of the system. True when the user agreed.
  SHOW_LOGOUT_CONFIRMATION: request<() => boolean>()('auth:showLogoutConfirmation', 'showLogoutConfirmation'),
  SHOW_DELETE_SESSION_CONFIRMATION: request<(sessionName: string) => boolean>()(
    'auth:showDeleteSessionConfirmation',
    'showDeleteSessionConfirmation',
  ),
  LOGOUT: request<() => void>()('auth:logout', 'logout'),
  CREDENTIAL_HEALTH_CHECK: request<() => CredentialHealthStatus>()(
    'credentials:healthCheck',
    'getCredentialHealth',
  ),

  /** Two members of the bridge share it, `getAuthState` and `getSetupNeeds`, and give one half each. */
  ONBOARDING_GET_AUTH_STATE: request<() => { authState: AuthState; setupNeeds: SetupNeeds }>()(
    'onboarding:getAuthState',
    null,
  ),
  /** Uses the token of a sign-in to that server, where there was one and none is given. */
  ONBOARDING_VALIDATE_MCP: request<(serverUrl: string, accessToken?: string) => McpValidationResult>()(
    'onboarding:validateMcp',
    null,
  ),
  /** Those that this copy of the app has the services for. */
  ONBOARDING_GET_API_SETUP_METHODS: request<() => ApiSetupMethod[]>()(
    'onboarding:getApiSetupMethods',
    'getApiSetupMethods',
  ),
  ONBOARDING_GET_MANAGED_ANTHROPIC_CONFIG: request<() => ManagedAnthropicConfig>()(
    'onboarding:getManagedAnthropicConfig',
    'getManagedAnthropicConfig',
  ),
  ONBOARDING_START_MCP_OAUTH: request<(serverUrl: string) => OAuthResult & { clientId?: string }>()(
    'onboarding:startMcpOAuth',
    'startWorkspaceMcpOAuth',
  ),
  /** Opens the browser, where the user gets a code for `exchangeClaudeCode`. */
  ONBOARDING_START_CLAUDE_OAUTH: request<() => Outcome & { authUrl?: string }>()(
    'onboarding:startClaudeOAuth',
    'startClaudeOAuth',
  ),
  ONBOARDING_EXCHANGE_CLAUDE_CODE: request<(code: string, connectionSlug: string) => ClaudeOAuthResult>()(
    'onboarding:exchangeClaudeCode',
    'exchangeClaudeCode',
  ),
  ONBOARDING_HAS_CLAUDE_OAUTH_STATE: request<() => boolean>()(
    'onboarding:hasClaudeOAuthState',
    'hasClaudeOAuthState',
  ),
  ONBOARDING_CLEAR_CLAUDE_OAUTH_STATE: request<() => { success: true }>()(
    'onboarding:clearClaudeOAuthState',
    'clearClaudeOAuthState',
  ),

  LLM_CONNECTION_LIST: request<() => LlmConnection[]>()('LLM_Connection:list', 'listLlmConnections'),
  LLM_CONNECTION_LIST_WITH_STATUS: request<() => LlmConnectionWithStatus[]>()(
    'LLM_Connection:listWithStatus',
    'listLlmConnectionsWithStatus',
  ),
  LLM_CONNECTION_GET: request<(slug: string) => LlmConnection | null>()(
    'LLM_Connection:get',
    'getLlmConnection',
  ),
  LLM_CONNECTION_SAVE: request<(connection: LlmConnection) => Outcome>()(
    'LLM_Connection:save',
    'saveLlmConnection',
  ),
  LLM_CONNECTION_DELETE: request<(slug: string) => Outcome>()('LLM_Connection:delete', 'deleteLlmConnection'),
  LLM_CONNECTION_TEST: request<(slug: string) => Outcome>()('LLM_Connection:test', 'testLlmConnection'),
  LLM_CONNECTION_SET_DEFAULT: request<(slug: string) => Outcome>()(
    'LLM_Connection:setDefault',
    'setDefaultLlmConnection',
  ),
  /** Null leaves the workspace without a default of its own. */
  LLM_CONNECTION_SET_WORKSPACE_DEFAULT: request<(workspaceId: string, slug: string | null) => Outcome>()(
    'LLM_Connection:setWorkspaceDefault',
    'setWorkspaceDefaultLlmConnection',
  ),
  /** No service is asked for its models yet. */
  LLM_CONNECTION_REFRESH_MODELS: request<(slug: string) => Outcome>()('LLM_Connection:refreshModels', null),
  SETUP_LLM_CONNECTION: request<(setup: LlmConnectionSetup) => Outcome>()(
    'settings:setupLlmConnection',
    'setupLlmConnection',
  ),
  // These try out what the user has typed in, before it is saved.
  /** For a connection that is there already, its own key counts where none was typed. */
  SETTINGS_TEST_API_CONNECTION: request<
    (apiKey: string, baseUrl?: string, modelIds?: string[], slug?: string) => KeyTestResult
  >()('settings:testApiConnection', 'testApiConnection'),
  SETTINGS_TEST_OPENAI_CONNECTION: request<
    (apiKey: string, baseUrl?: string, modelIds?: string[]) => Outcome
  >()('settings:testOpenAiConnection', 'testOpenAiConnection'),

  MANAGED_AUTH_STATUS: request<() => ManagedAuthStatus>()('managed:authStatus', 'getManagedAuthStatus'),
  MANAGED_LOGIN_WITH_GOOGLE: request<() => ManagedAuthResult>()(
    'managed:loginWithGoogle',
    'managedLoginWithGoogle',
  ),
  /** Ends a sign-in for which the browser is still awaited. It then fails. */
  MANAGED_CANCEL_LOGIN: request<() => void>()('managed:cancelLogin', 'cancelManagedLogin'),
  MANAGED_LOGOUT: request<() => void>()('managed:logout', 'managedLogout'),
  MANAGED_REFRESH_TOKEN: request<() => ManagedAuthResult>()('managed:refreshToken', 'managedRefreshToken'),
  ANALYTICS_TRACK_UI: request<(event: AnalyticsUiEvent) => void>()(
    'analytics:trackUi',
    'trackAnalyticsUiEvent',
  ),
} as const;
