import { useEffect, useState } from 'react';
import type { Problem } from '#contract';
import { followProblems } from './problem-calls.ts';

/** What is wrong in the host just now and concerns this workspace. */
export function useProblems(workspaceId: string): Problem[] {
  const [problems, setProblems] = useState<Problem[]>([]);
  useEffect(() => followProblems(setProblems), []);
  return problems.filter((problem) => !problem.workspaceId || problem.workspaceId === workspaceId);
}
