import type { ManagedSession } from '../managed-session.ts';

/** All windows have heard of the acceptance by then. Whoever accepts the plan once more means it: it may have failed. */
const GRACE_MS = 5000;

/** By session, the plan that was accepted last, and when. */
const accepted = new WeakMap<ManagedSession, { planId?: string; time: number }>();

/**
 * Lets the first window that asks accept the newest plan of a session. To any other it says false, so that the plan is carried out
 * once.
 */
export function acceptPlan(session: ManagedSession): boolean {
  const planId = session.messages.findLast(({ role }) => role === 'plan')?.id;
  const last = accepted.get(session);
  if (last && last.planId === planId && Date.now() - last.time < GRACE_MS) return false;
  accepted.set(session, { planId, time: Date.now() });
  return true;
}

/** Gives a plan back to the user that could not be started. */
export function returnPlan(session: ManagedSession): void {
  accepted.delete(session);
}
