import type { AgentEvent } from '@zentrove/core/agent/agent-event';
import { isRecord } from '@zentrove/core/json/is-record';
import { toText, type ToolCall } from './tool-index.ts';

interface ToolOutcome {
  result: string;
  isError: boolean;
  /** What the tool itself has returned. The text for the model names an id also when nothing runs any more. */
  structured?: unknown;
  turnId?: string;
}

/** Tells what a tool call has left running in the background, or has ended there. */
export function detectBackgroundEvents(
  toolUseId: string,
  { name, input }: ToolCall,
  { result, isError, structured, turnId }: ToolOutcome,
): AgentEvent[] {
  const output = isRecord(structured) ? structured : undefined;
  const intent = toText(input._intent);

  if (name === 'Task' && !isError) {
    const isRunning = !output || output.status === 'async_launched';
    const taskId = isRunning ? (toId(output?.agentId) ?? findId(result, AGENT_IDS)) : undefined;
    return taskId ? [{ type: 'task_backgrounded', toolUseId, taskId, turnId, intent }] : [];
  }
  if (name === 'Bash' && !isError) {
    const shellId = output ? toId(output.backgroundTaskId) : findId(result, SHELL_IDS);
    if (!shellId) return [];
    const [description, command] = [toText(input.description), toText(input.command)];
    return [
      { type: 'shell_backgrounded', toolUseId, shellId, turnId, intent: intent ?? description, command },
    ];
  }
  if (name === 'KillShell') {
    const shellId = toText(input.task_id) ?? toText(input.shell_id);
    return shellId ? [{ type: 'shell_killed', shellId, turnId }] : [];
  }
  return [];
}

/** The sub-agents and commands that go on in the background, also after the turn that has started them. */
export class BackgroundWork {
  readonly #running = new Set<string>();
  readonly #ended: AgentEvent[] = [];

  follow(event: AgentEvent): void {
    if (event.type === 'task_backgrounded') this.#running.add(event.taskId);
    if (event.type === 'shell_backgrounded') this.#running.add(event.shellId);
    if (event.type === 'shell_killed') this.#running.delete(event.shellId);
  }

  /** Tells the end of what was told to run. Also a sub-agent leaves the list of what runs in this way. */
  end(id: string): AgentEvent[] {
    return this.#running.delete(id) ? [{ type: 'shell_killed', shellId: id }] : [];
  }

  endAll(): void {
    this.#ended.push(...[...this.#running].flatMap((id) => this.end(id)));
  }

  /** Gives what `endAll` has ended, once. */
  takeEnded(): AgentEvent[] {
    return this.#ended.splice(0);
  }
}

const AGENT_IDS = [/agentId:\s*([\w-]+)/];
const SHELL_IDS = [
  /shell_id:\s*([\w-]+)/,
  /"backgroundTaskId":\s*"([\w-]+)"/,
  /^Command [^.]*background[^.]* with ID: ([\w-]+)/,
];

function findId(text: string, patterns: RegExp[]): string | undefined {
  for (const pattern of patterns) {
    const id = pattern.exec(text)?.[1];
    if (id) return id;
  }
  return undefined;
}

function toId(value: unknown): string | undefined {
  return typeof value === 'string' && /^[\w-]+$/.test(value) ? value : undefined;
}
