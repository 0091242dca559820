import type { PermissionMode } from './permission.ts';

/** The calls of a sub-agent are judged one by one, so starting it changes nothing yet. */
const SUB_AGENT_TOOLS = new Set(['Agent', 'Task']);
const READ_ONLY_TOOLS = new Set([
  ...['Read', 'Glob', 'Grep', 'LSP', 'WebFetch', 'WebSearch'],
  ...SUB_AGENT_TOOLS,
  ...['TaskOutput', 'TodoWrite'],
]);

export type ToolDecision = { behavior: 'allow' | 'ask' } | { behavior: 'deny'; message: string };

/** Decides what a mode makes of a tool call. A refusal is written for the model, which reads it and goes on. */
export function decideToolCall(
  toolName: string,
  input: Record<string, unknown>,
  mode: PermissionMode,
): ToolDecision {
  if (toolName === 'AskUserQuestion') {
    return {
      behavior: 'deny',
      message: 'AskUserQuestion is unavailable. Ask the user directly in chat instead.',
    };
  }
  // A checkout runs the hooks and filters that a repository has, and a stranger may have written them.
  if (mode !== 'allow-all' && SUB_AGENT_TOOLS.has(toolName) && input.isolation !== undefined) {
    return {
      behavior: 'deny',
      message:
        'Only in Execute mode can a sub-agent work in a copy of the repository. Call it again without "isolation".',
    };
  }
  if (mode === 'allow-all' || READ_ONLY_TOOLS.has(toolName)) return { behavior: 'allow' };
  if (mode === 'ask') return { behavior: 'ask' };
  return {
    behavior: 'deny',
    message: `${toolName} is blocked in Explore mode, which only reads. Use Read, Glob or Grep, or ask the user to switch the session to Ask to Edit.`,
  };
}
