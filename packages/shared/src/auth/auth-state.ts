import type { AuthState, SetupNeeds } from '@zentrove/core/auth/auth-state';
import { authTypeToCredentialStorageType, type LlmConnection } from '@zentrove/core/models/llm-connection';
import { getCredentialManager } from '../credentials/credential-manager.ts';
import { getDefaultLlmConnection, getLlmConnections } from '../settings/llm-connections.ts';
import { loadConfigToChange } from '../settings/stored-config.ts';
import { getActiveWorkspace } from '../settings/workspaces.ts';
import { hasConnectionCredentials, hasKeyInEnvironment } from './connection-credentials.ts';

/**
 * Says whether agents can reach a model. No secret is in the answer, which goes to windows. Throws when nobody can tell, since
 * the settings or the credentials cannot be read just now.
 */
export async function getAuthState(): Promise<AuthState> {
  const active = getActiveWorkspace();
  const connections = getLlmConnections();
  const slug = getDefaultLlmConnection();
  const { authType } = connections.find((connection) => connection.slug === slug) ?? {};
  return {
    billing: {
      type: (authType && authTypeToCredentialStorageType(authType)) ?? null,
      hasCredentials: await hasCredentials(connections),
    },
    workspace: { hasWorkspace: active !== null, active },
  };
}

async function hasCredentials(connections: LlmConnection[]): Promise<boolean> {
  // Without any connection, agents go by the host's environment.
  if (connections.length === 0 && hasKeyInEnvironment()) return true;
  for (const connection of connections) if (await hasConnectionCredentials(connection)) return true;
  loadConfigToChange();
  await getCredentialManager().requireReadable();
  return false;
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
