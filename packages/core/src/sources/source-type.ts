/** What a source can be: an MCP server, a REST API, or a folder of this computer. */
export const SOURCE_TYPES = ['mcp', 'api', 'local'] as const;
export type SourceType = (typeof SOURCE_TYPES)[number];
