import {
  authTypeToCredentialStorageType,
  isManagedConnection,
  type LlmConnection,
} from '@zentrove/core/models/llm-connection';
import { getCredentialManager } from '../credentials/credential-manager.ts';

/** Whether a connection has what it needs to reach its model. */
export async function hasConnectionCredentials({ slug, authType, baseUrl }: LlmConnection): Promise<boolean> {
  const credentials = getCredentialManager();
  if (isManagedConnection(slug)) {
    return Boolean((await credentials.getManagedJwt()) ?? (await credentials.getLlmApiKey(slug)));
  }
  // An endpoint of the user's own may ask for no key.
  if (authTypeToCredentialStorageType(authType) === 'api_key' && baseUrl) return true;
  return credentials.hasLlmCredentials(slug, authType);
}

/** Whether agents can do without a connection. */
export function hasKeyInEnvironment(): boolean {
  const { ANTHROPIC_API_KEY, ANTHROPIC_AUTH_TOKEN, CLAUDE_CODE_OAUTH_TOKEN } = process.env;
  return Boolean(ANTHROPIC_API_KEY || ANTHROPIC_AUTH_TOKEN || CLAUDE_CODE_OAUTH_TOKEN);
}
