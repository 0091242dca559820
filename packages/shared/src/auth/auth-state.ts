import type { AuthState, SetupNeeds } from '@zentrove/core/auth/auth-state';
import { authTypeToCredentialStorageType, type LlmConnection } from '@zentrove/core/models/llm-connection';
import { getCredentialManager } from '../credentials/credential-manager.ts';
import { getDefaultLlmConnection, getLlmConnection } from '../settings/llm-connections.ts';
import { getActiveWorkspace } from '../settings/workspaces.ts';

/** Says how the default connection reaches its model. No secret is in the answer, which goes to windows. */
export async function getAuthState(): Promise<AuthState> {
  const active = getActiveWorkspace();
  const slug = getDefaultLlmConnection();
  const connection = slug ? getLlmConnection(slug) : null;
  return {
    billing: {
      type: (connection && authTypeToCredentialStorageType(connection.authType)) ?? null,
      hasCredentials: connection !== null && (await hasCredentials(connection)),
    },
    workspace: { hasWorkspace: active !== null, active },
  };
}

export function getSetupNeeds({ billing }: AuthState): SetupNeeds {
  const { type, hasCredentials: isAuthenticated, migrationRequired } = billing;
  const needsBillingConfig = type === null;
  const needsCredentials = !needsBillingConfig && !isAuthenticated;
  return {
    needsBillingConfig,
    needsCredentials,
    isFullyConfigured: !needsBillingConfig && !needsCredentials,
    ...(migrationRequired && { needsMigration: migrationRequired }),
  };
}

/** An endpoint of the user's own may ask for no key. */
async function hasCredentials({ slug, authType, baseUrl }: LlmConnection): Promise<boolean> {
  if (authTypeToCredentialStorageType(authType) === 'api_key' && baseUrl) return true;
  return getCredentialManager().hasLlmCredentials(slug, authType);
}
