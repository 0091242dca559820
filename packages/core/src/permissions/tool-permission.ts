import type { BasePermissionRequest, PermissionMode } from './permission.ts';

type ToolInput = Record<string, unknown>;

/** The calls of a sub-agent are judged one by one, so starting it ("Agent") changes nothing yet. */
const READ_ONLY_TOOLS = new Set([
  ...['Read', 'Glob', 'Grep', 'LSP', 'WebFetch', 'WebSearch'],
  ...['Agent', 'Task', 'TaskOutput', 'TodoWrite', 'CronList'],
]);

export type ToolDecision = { behavior: 'allow' | 'ask' } | { behavior: 'deny'; message: string };

/** Decides what a mode makes of a tool call. A refusal is written for the model, which reads it and goes on. */
export function decideToolCall(toolName: string, mode: PermissionMode): ToolDecision {
  if (toolName === 'AskUserQuestion') {
    return {
      behavior: 'deny',
      message: 'AskUserQuestion is unavailable. Ask the user directly in chat instead.',
    };
  }
  if (mode === 'allow-all' || READ_ONLY_TOOLS.has(toolName)) return { behavior: 'allow' };
  if (mode === 'ask') return { behavior: 'ask' };
  return {
    behavior: 'deny',
    message: `${toolName} is blocked in Explore mode, which only reads. Use Read, Glob or Grep, or ask the user to switch the session to Ask to Edit.`,
  };
}

/** Says what a tool call is about to do. */
export function describeToolCall(
  toolName: string,
  input: ToolInput,
): Omit<BasePermissionRequest, 'requestId'> {
  if (toolName === 'Bash') {
    const command = String(input.command);
    return { toolName, command, description: `Execute: ${command}`, type: 'bash' };
  }
  const path = input.file_path ?? input.notebook_path;
  if (typeof path === 'string') {
    return { toolName, command: path, description: `${toolName}: ${path}`, type: 'file_write' };
  }
  return { toolName, command: JSON.stringify(input), description: toolName };
}

/** Gives what "Always Allow" remembers: a shell command to the letter, any other tool by its name. */
export function approvalKeyOf(toolName: string, input: ToolInput): string {
  return toolName === 'Bash' ? `Bash: ${String(input.command)}` : toolName;
}
