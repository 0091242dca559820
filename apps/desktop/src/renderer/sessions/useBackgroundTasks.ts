import { reasonOf } from '@zentrove/core/text/reason-of';
import { useAtomValue } from 'jotai';
import { selectAtom } from 'jotai/utils';
import { useMemo } from 'react';
import { toast } from '../kit/toasts/toast.ts';
import { listBackgroundTasks, type BackgroundTask } from './background-tasks.ts';
import { sessionAtomFamily } from './sessions.ts';

/** Gives what the agent of a session has running in the background. What else happens there draws nobody anew. */
export function useBackgroundTasks(sessionId: string): BackgroundTask[] {
  const tasksAtom = useMemo(
    () =>
      selectAtom(
        sessionAtomFamily(sessionId),
        (session) => listBackgroundTasks(session?.messages ?? []),
        (before, next) => joinIds(before) === joinIds(next),
      ),
    [sessionId],
  );
  return useAtomValue(tasksAtom);
}

/** Stops a command or a sub-agent that runs in the background. The transcript says so, and with it every window. */
export async function stopBackgroundTask(sessionId: string, taskId: string): Promise<void> {
  try {
    await window.windowBridge.killShell(sessionId, taskId);
  } catch (error) {
    toast.error('This could not be stopped', { description: reasonOf(error) });
  }
}

function joinIds(tasks: BackgroundTask[]): string {
  return tasks.map(({ id }) => id).join();
}
