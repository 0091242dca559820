import type { LlmConnection } from './llm-connection-schema.ts';

/** Whether the connection that was chosen for a session is gone. */
export function isSessionConnectionUnavailable(
  sessionConnection: string | null | undefined,
  connections: readonly Pick<LlmConnection, 'slug'>[],
): boolean {
  return Boolean(sessionConnection) && !connections.some(({ slug }) => slug === sessionConnection);
}
