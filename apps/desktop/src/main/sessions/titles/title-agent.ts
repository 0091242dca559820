import type { ClaudeAgent } from '@zentrove/shared/agent/claude/claude-agent';
import { getConnectionEnvironment } from '../connection-environment.ts';
import type { ManagedSession } from '../managed-session.ts';
import { findConnection, findMiniModel } from '../session-agent.ts';

/**
 * Makes an agent for one question about a session that has none of its own. Whoever asks ends it. Gives nothing where there is
 * no connection.
 */
export async function createTitleAgent(session: ManagedSession): Promise<ClaudeAgent | undefined> {
  const connection = findConnection(session);
  if (!connection) return undefined;
  const { createBackendFromConnection } = await import('@zentrove/shared/agent/core/backend-factory');
  return createBackendFromConnection(connection.slug, {
    workspace: session.workspace,
    // Nothing of it touches what is kept for the session itself.
    session: { id: `title-${session.id}`, llmConnection: connection.slug },
    miniModel: findMiniModel(connection),
    envOverrides: await getConnectionEnvironment(connection),
    isHeadless: true,
  });
}
