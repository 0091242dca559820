import type { Message } from '#contract';

/** The inputs that say most about a call, the most telling first. */
const TELLING_INPUTS = ['description', 'command', 'pattern', 'query', 'url', 'file_path', 'path', 'prompt'];

/** A tool call in one line: the tool's name, and what it is used for. */
export function summarizeToolCall({
  toolName = 'Tool',
  toolDisplayName,
  toolIntent,
  toolInput = {},
}: Message): { name: string; purpose: string } {
  return {
    // A tool of an MCP server is called "mcp__server__tool".
    name: toolDisplayName ?? toolName.replace(/^mcp__(.+?)__/, '$1: '),
    purpose: toolIntent ?? TELLING_INPUTS.map((field) => toolInput[field]).find(isText) ?? '',
  };
}

function isText(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}
