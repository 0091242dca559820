import type { ApiSetupMethod } from '#contract/channels/accounts';
import { cancelSignIn } from './onboarding-calls.ts';

/** What a run of the steps tries, one thing after the other. What was given up must change nothing any more. */
export function createAttempts() {
  let newest = 0;
  /** The host waits for what the browser brings. */
  let signIn: ApiSetupMethod | undefined;
  let isSaving = false;
  return {
    /** Gives the test whether this attempt still counts. */
    begin(): () => boolean {
      newest += 1;
      const own = newest;
      return () => own === newest;
    },
    awaitBrowser(method: ApiSetupMethod): void {
      signIn = method;
    },
    async save<Answer>(saving: () => Promise<Answer>): Promise<Answer> {
      signIn = undefined;
      isSaving = true;
      try {
        return await saving();
      } finally {
        isSaving = false;
      }
    },
    /** Gives false when it is too late for that, since the host keeps the connection by now. */
    giveUp(): boolean {
      if (isSaving) return false;
      newest += 1;
      if (signIn) cancelSignIn(signIn);
      signIn = undefined;
      return true;
    },
  };
}
