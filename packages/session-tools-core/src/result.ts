/** What a session tool answers. The model sees the texts. */
export interface SessionToolResult {
  content: { type: 'text'; text: string }[];
  /** Always empty. Some clients of MCP want it. */
  structuredContent?: Record<string, never>;
  /** The call itself has failed. What a check has found in a file is no failure. */
  isError?: boolean;
}

export function successResponse(text: string): SessionToolResult {
  return { content: [{ type: 'text', text }], structuredContent: {}, isError: false };
}

export function errorResponse(message: string): SessionToolResult {
  return { content: [{ type: 'text', text: `[ERROR] ${message}` }], structuredContent: {}, isError: true };
}
