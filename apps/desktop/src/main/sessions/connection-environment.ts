import { isManagedConnection, type LlmConnection } from '@zentrove/core/models/llm-connection';
import type { AgentVariables } from '@zentrove/shared/agent/claude/agent-secrets';
import { getValidClaudeOAuthToken } from '@zentrove/shared/auth/claude-token';
import { getCredentialManager } from '@zentrove/shared/credentials/credential-manager';
import { getManagedAccess } from '../accounts/managed-tokens.ts';
import { sessionLog } from '../logger.ts';

/**
 * Gives the variables that lead an agent to the endpoint of its connection, with the key for it. They are complete: one
 * without a value hides the host's own, or its key would go to another service.
 */
export async function getConnectionEnvironment(
  connection: LlmConnection,
  refused: AgentVariables = {},
): Promise<Record<string, string | undefined>> {
  const { slug, authType, baseUrl } = connection;
  if (authType === 'environment') return baseUrl ? { ANTHROPIC_BASE_URL: baseUrl } : {};
  const environment: Record<string, string | undefined> = {
    ANTHROPIC_API_KEY: undefined,
    ANTHROPIC_AUTH_TOKEN: undefined,
    CLAUDE_CODE_OAUTH_TOKEN: undefined,
    ANTHROPIC_BASE_URL: baseUrl || undefined,
  };
  const isManaged = isManagedConnection(slug);
  const managed = isManaged ? await getManagedAccess(refused.ANTHROPIC_API_KEY) : null;
  if (managed) {
    return { ...environment, ANTHROPIC_API_KEY: managed.token, ANTHROPIC_BASE_URL: managed.proxyUrl };
  }
  if (authType === 'none') return environment;
  if (authType === 'oauth')
    environment.CLAUDE_CODE_OAUTH_TOKEN = await getToken(connection, refused.CLAUDE_CODE_OAUTH_TOKEN);
  // Endpoints on one's own computer often want no key, but the SDK does.
  else
    environment.ANTHROPIC_API_KEY =
      (await getCredentialManager().getLlmApiKey(slug)) || (baseUrl && !isManaged ? 'not-needed' : undefined);
  if (!environment.CLAUDE_CODE_OAUTH_TOKEN && !environment.ANTHROPIC_API_KEY) {
    sessionLog.error(`No credentials found for connection: ${slug}`);
  }
  return environment;
}

/**
 * A token that cannot be renewed just now may serve a little longer. Without any, the agent would say that nobody has signed
 * in, where only the network is away.
 */
async function getToken(
  { slug, providerType }: LlmConnection,
  refusedToken: string | undefined,
): Promise<string | undefined> {
  const valid =
    providerType === 'anthropic' ? (await getValidClaudeOAuthToken(slug, refusedToken)).accessToken : null;
  return valid || (await getCredentialManager().getLlmOAuth(slug))?.accessToken || undefined;
}
