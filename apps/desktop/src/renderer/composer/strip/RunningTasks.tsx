import { stopBackgroundTask, useBackgroundTasks } from '../../sessions/useBackgroundTasks.ts';
import { ActiveTasksBar } from './ActiveTasksBar.tsx';

export function RunningTasks({ sessionId }: { sessionId: string }) {
  return (
    <ActiveTasksBar
      tasks={useBackgroundTasks(sessionId)}
      onKillTask={(taskId) => void stopBackgroundTask(sessionId, taskId)}
    />
  );
}
