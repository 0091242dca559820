import type { AuthState, SetupNeeds } from '@zentrove/core/auth/auth-state';
import { authTypeToCredentialStorageType } from '@zentrove/core/models/llm-connection';
import { getDefaultLlmConnection, getLlmConnection } from '../settings/llm-connections.ts';
import { getActiveWorkspace } from '../settings/workspaces.ts';
import { hasConnectionCredentials, hasKeyInEnvironment } from './connection-credentials.ts';

/** Says how the default connection reaches its model. No secret is in the answer, which goes to windows. */
export async function getAuthState(): Promise<AuthState> {
  const active = getActiveWorkspace();
  const slug = getDefaultLlmConnection();
  const connection = slug ? getLlmConnection(slug) : null;
  return {
    billing: {
      type: (connection && authTypeToCredentialStorageType(connection.authType)) ?? null,
      // Without any connection, agents go by the host's environment.
      hasCredentials: connection ? await hasConnectionCredentials(connection) : hasKeyInEnvironment(),
    },
    workspace: { hasWorkspace: active !== null, active },
  };
}

export function getSetupNeeds({ billing }: AuthState): SetupNeeds {
  const { type, hasCredentials, migrationRequired } = billing;
  return {
    needsBillingConfig: !hasCredentials && type === null,
    needsCredentials: !hasCredentials && type !== null,
    isFullyConfigured: hasCredentials,
    ...(migrationRequired && { needsMigration: migrationRequired }),
  };
}
