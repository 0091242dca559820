import { useAtom, type createStore } from 'jotai';
import type { SessionEvent } from '#contract';
import { backgroundTasksAtomFamily } from './background-task-atoms.ts';
import {
  addBackgroundTask,
  applyBackgroundTaskEvent,
  removeTaskOfCall,
  updateTaskProgress,
  type BackgroundTask,
} from './background-tasks.ts';
import { stopShell } from './session-calls.ts';

/** Keeps a session's list in step with what the host tells of the session. */
export function handleBackgroundTaskEvent(
  store: ReturnType<typeof createStore>,
  sessionId: string,
  event: SessionEvent,
): void {
  store.set(backgroundTasksAtomFamily(sessionId), (tasks) => applyBackgroundTaskEvent(tasks, event));
}

export function useBackgroundTasks({ sessionId }: { sessionId: string }) {
  const [tasks, setTasks] = useAtom(backgroundTasksAtomFamily(sessionId));
  return {
    tasks,
    addTask: (task: Omit<BackgroundTask, 'elapsedSeconds'>) =>
      setTasks((current) => addBackgroundTask(current, task)),
    updateTaskProgress: (toolUseId: string, elapsedSeconds: number) =>
      setTasks((current) => updateTaskProgress(current, toolUseId, elapsedSeconds)),
    removeTask: (toolUseId: string) => setTasks((current) => removeTaskOfCall(current, toolUseId)),
    async killTask(id: string, type: BackgroundTask['type']) {
      if (type === 'shell') {
        await stopShell(sessionId, id);
      } else {
        console.warn('Killing agent tasks not yet implemented');
      }
      setTasks((current) => current.filter((task) => task.id !== id));
    },
  };
}
