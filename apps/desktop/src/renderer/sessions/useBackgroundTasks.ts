import { useAtomValue } from 'jotai';
import { selectAtom } from 'jotai/utils';
import { useMemo } from 'react';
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

function joinIds(tasks: BackgroundTask[]): string {
  return tasks.map(({ id }) => id).join();
}
