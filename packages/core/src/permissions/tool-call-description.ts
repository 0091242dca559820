import type { BasePermissionRequest, PermissionDetail } from './permission.ts';
import { toVisibleText } from './visible-text.ts';

type ToolInput = Record<string, unknown>;

/** How the fields of the file tools are called in a question. */
const LABELS: Record<string, string> = {
  content: 'Text of the file',
  old_string: 'Text to replace',
  new_string: 'New text',
  new_source: 'Text of the cell',
  replace_all: 'Wherever it occurs',
};

/** Says what a tool call is about to do, and what it will write. */
export function describeToolCall(
  toolName: string,
  input: ToolInput,
): Omit<BasePermissionRequest, 'requestId'> {
  if (toolName === 'Bash') {
    const command = toVisibleText(String(input.command));
    return { toolName, command, description: `Execute: ${command}`, type: 'bash' };
  }
  const { file_path, notebook_path, ...rest } = input;
  const path = file_path ?? notebook_path;
  if (typeof path === 'string') {
    const command = toVisibleText(path);
    const description = `${toolName}: ${command}`;
    if (toolName === 'Read') return { toolName, command, description };
    const details = Object.entries(rest).flatMap(toDetail);
    return { toolName, command, description, type: 'file_write', details };
  }
  return { toolName, command: toVisibleText(JSON.stringify(input, null, 2)), description: toolName };
}

/**
 * Gives what "Always Allow" remembers: to the letter what stood in the question as its command. A file stays allowed
 * whatever is written to it.
 */
export function approvalKeyOf(toolName: string, input: ToolInput): string {
  const subject = toolName === 'Bash' ? input.command : (input.file_path ?? input.notebook_path);
  return JSON.stringify([toolName, subject ?? input]);
}

/** What is switched off needs no words. */
function toDetail([name, value]: [string, unknown]): PermissionDetail[] {
  if (value === undefined || value === false) return [];
  const text = typeof value === 'string' ? value : JSON.stringify(value, null, 2);
  return [{ label: LABELS[name] ?? name, text: toVisibleText(text) || '(nothing)' }];
}
