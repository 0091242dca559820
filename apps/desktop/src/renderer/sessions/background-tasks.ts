import type { SessionEvent } from '#contract';

/** A sub-agent or a shell that goes on after its tool call has returned. */
export interface BackgroundTask {
  /** The id of the sub-agent's task or of the shell. */
  id: string;
  type: 'agent' | 'shell';
  /** The tool call that started it. */
  toolUseId: string;
  startTime: number;
  elapsedSeconds: number;
  intent?: string;
}

/** A task outlives the turn that started it, so no end of a turn takes it off the list. */
export function applyBackgroundTaskEvent(tasks: BackgroundTask[], event: SessionEvent): BackgroundTask[] {
  switch (event.type) {
    case 'task_backgrounded':
      return addBackgroundTask(tasks, { ...startOf(event), id: event.taskId, type: 'agent' });
    case 'shell_backgrounded':
      return addBackgroundTask(tasks, { ...startOf(event), id: event.shellId, type: 'shell' });
    case 'task_progress':
      return updateTaskProgress(tasks, event.toolUseId, event.elapsedSeconds);
    case 'shell_killed':
      return tasks.filter(({ id }) => id !== event.shellId);
    case 'tool_result':
      return isBackgroundingReply(event.result) ? tasks : removeTaskOfCall(tasks, event.toolUseId);
    default:
      return tasks;
  }
}

export function addBackgroundTask(
  tasks: BackgroundTask[],
  task: Omit<BackgroundTask, 'elapsedSeconds'>,
): BackgroundTask[] {
  const isKnown = tasks.some(({ toolUseId }) => toolUseId === task.toolUseId);
  return isKnown ? tasks : [...tasks, { ...task, elapsedSeconds: 0 }];
}

export function updateTaskProgress(
  tasks: BackgroundTask[],
  toolUseId: string,
  elapsedSeconds: number,
): BackgroundTask[] {
  return tasks.map((task) => (task.toolUseId === toolUseId ? { ...task, elapsedSeconds } : task));
}

export function removeTaskOfCall(tasks: BackgroundTask[], toolUseId: string): BackgroundTask[] {
  return tasks.filter((task) => task.toolUseId !== toolUseId);
}

function startOf({ toolUseId, intent }: { toolUseId: string; intent?: string }) {
  return { toolUseId, intent, startTime: Date.now() };
}

/** Sending a task to the background gives its tool call a first result, which only names the task. */
function isBackgroundingReply(result: string): boolean {
  return /agentId:\s*[\w-]|shell_id:\s*[\w-]|"backgroundTaskId":\s*"[\w-]+"/.test(result);
}
