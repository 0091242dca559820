import type { AuthState, SetupNeeds } from '@zentrove/core/auth/auth-state';
import { authTypeToCredentialStorageType } from '@zentrove/core/models/llm-connection';
import { getDefaultLlmConnection, getLlmConnection } from '../settings/llm-connections.ts';
import { getActiveWorkspace } from '../settings/workspaces.ts';
import { hasConnectionCredentials } from './connection-credentials.ts';

/** Says how the default connection reaches its model. No secret is in the answer, which goes to windows. */
export async function getAuthState(): Promise<AuthState> {
  const active = getActiveWorkspace();
  const slug = getDefaultLlmConnection();
  const connection = slug ? getLlmConnection(slug) : null;
  return {
    billing: {
      type: (connection && authTypeToCredentialStorageType(connection.authType)) ?? null,
      hasCredentials: connection !== null && (await hasConnectionCredentials(connection)),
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
