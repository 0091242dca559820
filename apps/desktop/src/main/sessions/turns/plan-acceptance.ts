import type { ManagedSession } from '../managed-session.ts';

/** The window that has accepted a plan says so to the agent at once. One that was closed in between must not take the plan along. */
const GRACE_MS = 5000;

/** By session, the plan that was accepted last, and when. */
const accepted = new WeakMap<ManagedSession, { planId?: string; time: number }>();

/**
 * Lets the first window that asks accept the newest plan of a session. To any other it says false, so that the plan is carried out
 * once.
 */
export function acceptPlan(session: ManagedSession): boolean {
  const { messages } = session;
  const index = messages.findLastIndex(({ role }) => role === 'plan');
  const planId = messages[index]?.id;
  const isAnswered = index !== -1 && messages.slice(index).some(({ role }) => role === 'user');
  const last = accepted.get(session);
  const isTaken = last?.planId === planId && Date.now() - (last?.time ?? 0) < GRACE_MS;
  if (isAnswered || isTaken) return false;
  accepted.set(session, { planId, time: Date.now() });
  return true;
}

/** Gives a plan back to the user that could not be started. */
export function returnPlan(session: ManagedSession): void {
  accepted.delete(session);
}
