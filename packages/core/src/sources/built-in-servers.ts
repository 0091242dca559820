/** The agent's own MCP servers. They belong to no source, and a source of the same name would never be reached. */
export const BUILT_IN_SERVERS: ReadonlySet<string> = new Set(['preferences', 'session', 'zentroves-docs']);
