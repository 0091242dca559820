import {
  isCompatProvider,
  isManagedConnection,
  type LlmConnection,
} from '@zentrove/core/models/llm-connection';
import { DEFAULT_MODEL, getModelId } from '@zentrove/core/models/models';
import { reasonOf } from '@zentrove/core/text/reason-of';
import { getValidClaudeOAuthToken } from '@zentrove/shared/auth/claude-token';
import { hasConnectionCredentials } from '@zentrove/shared/auth/connection-credentials';
import { getCredentialManager } from '@zentrove/shared/credentials/credential-manager';
import { getLlmConnection, touchLlmConnection } from '@zentrove/shared/settings/llm-connections';
import { ipcLog } from '../logger.ts';
import { probeModels } from './key-test.ts';
import { getManagedAccess } from './managed-tokens.ts';
import { answerFailure, type FailureAnswers, type ModelAccess, NO_KEY, probeModel } from './model-probe.ts';

const FAILURES: FailureAnswers = [
  [/^(?![^]*model)[^]*404/i, 'Endpoint not found. Ensure the server supports the Anthropic Messages API.'],
  [/401|unauthorized|authentication/i, 'Authentication failed. Check your API key or OAuth token.'],
  [/429|rate limit|quota/i, 'Rate limited or quota exceeded. Try again later.'],
  [/credit|billing|insufficient/i, 'Billing issue. Check your account credits or payment method.'],
  [/model not found|invalid model/i, 'Model not found. Check the connection configuration.'],
];

/** Tries out a stored connection, as an agent would use it. */
export async function testLlmConnection(slug: string): Promise<void> {
  const connection = getLlmConnection(slug);
  if (!connection) throw new Error('Connection not found');
  // Credentials that cannot be read just now would look like none.
  await getCredentialManager().requireReadable();
  if (!(await hasConnectionCredentials(connection))) throw new Error('No credentials configured');
  if (connection.authType === 'oauth') await requireToken(slug);
  else await testModels(connection);
  touchLlmConnection(slug);
  ipcLog.info(`LLM connection validated: ${slug}`);
}

/** No model is asked: that would count against the user's subscription. */
async function requireToken(slug: string): Promise<void> {
  const { accessToken, migrationRequired } = await getValidClaudeOAuthToken(slug);
  if (accessToken) return;
  throw new Error(migrationRequired?.message ?? 'OAuth token expired. Please re-authenticate.');
}

async function testModels(connection: LlmConnection): Promise<void> {
  const { slug, providerType, defaultModel } = connection;
  const isCompatible = isCompatProvider(providerType);
  if (isCompatible && !defaultModel) {
    throw new Error('Default model is required for Anthropic-compatible providers.');
  }
  const access = await getAccess(connection);
  const ids = isCompatible ? (connection.models ?? []).map(getModelId) : [];
  if (defaultModel && ids.length > 0 && !ids.includes(defaultModel)) {
    throw new Error(`Default model "${defaultModel}" is not in the configured model list.`);
  }
  if (ids.length > 0) return probeModels(access, ids);
  try {
    await probeModel(access, defaultModel || DEFAULT_MODEL);
  } catch (error) {
    const text = reasonOf(error);
    ipcLog.info(`[LLM_CONNECTION_TEST] Error for ${slug}: ${text.slice(0, 500)}`);
    throw new Error(answerFailure(text, FAILURES) ?? text.slice(0, 200), { cause: error });
  }
}

async function getAccess({ slug, authType, baseUrl }: LlmConnection): Promise<ModelAccess> {
  const managed = isManagedConnection(slug) ? await getManagedAccess() : null;
  if (managed) return { baseUrl: managed.proxyUrl, key: managed.token, sentAs: 'x-api-key' };
  if (authType === 'environment') return getAccessOfEnvironment(baseUrl);
  const key = authType === 'none' ? null : await getCredentialManager().getLlmApiKey(slug);
  if (baseUrl || authType === 'bearer_token' || authType === 'none') {
    return { baseUrl, key: key || NO_KEY, sentAs: 'bearer' };
  }
  if (!key) throw new Error('Could not retrieve credentials');
  return { key, sentAs: 'x-api-key' };
}

function getAccessOfEnvironment(baseUrl: string | null | undefined): ModelAccess {
  const { ANTHROPIC_API_KEY: key, ANTHROPIC_BASE_URL: usualUrl } = process.env;
  if (!key) throw new Error('ANTHROPIC_API_KEY environment variable not set');
  return { baseUrl: baseUrl || usualUrl, key, sentAs: 'x-api-key' };
}
