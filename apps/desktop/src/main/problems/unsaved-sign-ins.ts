import { onUnsavedSignIns } from '@zentrove/shared/credentials/secrets';
import type { Problems } from './problems.ts';
import { describeWriteFailure } from './write-failures.ts';

const PROBLEM_ID = 'unsaved-sign-ins';

/** Tells when a service has renewed a sign-in that cannot be saved: the one that is stored no longer counts there. */
export function reportUnsavedSignIns(problems: Problems): void {
  onUnsavedSignIns((failure) => {
    if (!failure) return problems.resolve(PROBLEM_ID);
    problems.report({
      id: PROBLEM_ID,
      title: 'Not saved: a sign-in that was renewed.',
      text: `${describeWriteFailure(failure)} You can go on: Zentrove keeps trying, but you must sign in again if it ends before.`,
      losesWork: true,
    });
  });
}
