/** "Explore", "Ask to Edit" and "Execute": which tool calls run, are asked for, or are refused. */
export type PermissionMode = 'safe' | 'ask' | 'allow-all';

/** An agent's question whether a tool call may run, before it is tied to a session. */
export interface BasePermissionRequest {
  requestId: string;
  toolName: string;
  command?: string;
  description: string;
  type?: 'bash' | 'file_write' | 'mcp_mutation' | 'api_mutation';
}
