import type { Problem } from '#contract';
import type { Problems } from './problems.ts';

/**
 * For whoever looks for problems again and again: gives a function that tells all that are there now, and takes back those
 * that it told before and are gone.
 */
export function createReporter(problems: Problems): (found: Problem[]) => void {
  let toldIds: string[] = [];
  return (found) => {
    const ids = found.map(({ id }) => id);
    for (const id of toldIds) if (!ids.includes(id)) problems.resolve(id);
    for (const problem of found) problems.report(problem);
    toldIds = ids;
  };
}
