import { isValidProviderAuthCombination, type LlmConnection } from '@zentrove/core/models/llm-connection';
import { getDefaultLlmConnection, getLlmConnection } from '../../settings/llm-connections.ts';
import { ClaudeAgent, type ClaudeAgentConfig } from '../claude/claude-agent.ts';

/** Gives the connection of a session. One that is gone is replaced by the default of the workspace, or of all. */
export function resolveSessionConnection(
  sessionSlug?: string | null,
  workspaceDefaultSlug?: string | null,
): LlmConnection | null {
  return find(sessionSlug) ?? find(workspaceDefaultSlug) ?? find(getDefaultLlmConnection());
}

/** Builds an agent for a short task of its own. It fails for a connection that is missing or wrong. */
export function createBackendFromConnection(slug: string, baseConfig: ClaudeAgentConfig): ClaudeAgent {
  const connection = getLlmConnection(slug);
  if (!connection) throw new Error(`LLM connection not found: ${slug}`);
  const { providerType, authType, name } = connection;
  if (!isValidProviderAuthCombination(providerType, authType)) {
    throw new Error(
      `Invalid LLM connection configuration: provider '${providerType}' does not support auth type '${authType}'. Please update the connection settings for '${name}'.`,
    );
  }
  return new ClaudeAgent(createConfigFromConnection(connection, baseConfig));
}

export function createConfigFromConnection<Config extends object>(
  connection: Pick<LlmConnection, 'defaultModel'>,
  baseConfig: Config & { model?: string },
): Config & { model?: string } {
  return { ...baseConfig, model: baseConfig.model || connection.defaultModel || undefined };
}

function find(slug: string | null | undefined): LlmConnection | null {
  return slug ? getLlmConnection(slug) : null;
}
