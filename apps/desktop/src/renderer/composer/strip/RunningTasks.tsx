import { createLateComponent } from '../../kit/display/late-module.ts';
import { stopBackgroundTask } from '../../sessions/session-calls.ts';
import { useBackgroundTasks } from '../../sessions/useBackgroundTasks.ts';

const ActiveTasksBar = createLateComponent(async () => (await import('./ActiveTasksBar.tsx')).ActiveTasksBar);

/** What the agent of a session has running in the background, above the composer. Most sessions have nothing, and load nothing. */
export function RunningTasks({ sessionId }: { sessionId: string }) {
  const tasks = useBackgroundTasks(sessionId);
  if (tasks.length === 0) return null;
  return <ActiveTasksBar tasks={tasks} onKillTask={(taskId) => void stopBackgroundTask(sessionId, taskId)} />;
}
