import type { PermissionMode } from '@zentrove/core/permissions/permission';
import type { PendingPlanExecution } from '@zentrove/core/sessions/stored-session';
import { reasonOf } from '@zentrove/core/text/reason-of';
import { toast } from '../kit/toasts/toast.ts';

// A plan that waits for the compaction of its conversation is kept by the host, so that it outlives a reload. Any window that
// shows the session can carry it out, and the host lets one of them.

type Send = (text: string) => void;

export const PLAN_APPROVAL = 'Plan approved, please execute.';

/** Gives the mode for a plan that the user has accepted here, and null when another window was faster. */
export async function acceptPlan(sessionId: string): Promise<PermissionMode | null> {
  try {
    const mode = await window.windowBridge.sessionCommand(sessionId, { type: 'acceptPlan' });
    if (mode === null) toast.info('This plan was accepted already');
    return mode;
  } catch (error) {
    tellFailure(error);
    return null;
  }
}

/** Carries out the plan of a session as soon as its compaction is over, wherever the user has gone meanwhile. */
export function awaitCompaction(sessionId: string, send: Send): void {
  const stop = onCompacted(sessionId, async () => {
    if (!(await carryOutPendingPlan(sessionId, send))) stop();
  });
}

/** Gives the function that ends this. */
export function onCompacted(sessionId: string, act: () => void): () => void {
  const listen = ({ detail }: WindowEventMap['zentrove:compaction-complete']) => {
    if (detail.sessionId === sessionId) act();
  };
  window.addEventListener('zentrove:compaction-complete', listen);
  return () => window.removeEventListener('zentrove:compaction-complete', listen);
}

/** Tells whether the plan still waits: an agent also compacts a conversation without being asked to. */
export async function carryOutPendingPlan(sessionId: string, send: Send): Promise<boolean> {
  const plan = await findPlan(sessionId);
  if (!plan || plan.awaitingCompaction) return plan !== null;
  try {
    const command = { type: 'clearPendingPlanExecution' } as const;
    const isOurs = await window.windowBridge.sessionCommand(sessionId, command);
    if (isOurs) send(describeExecution(plan.planPath));
  } catch (error) {
    tellFailure(error);
  }
  return false;
}

export function tellFailure(error: unknown): void {
  toast.error('The plan was not started', { description: reasonOf(error) });
}

/** The compacted conversation no longer holds the plan. */
function describeExecution(planPath: string): string {
  return planPath ? `Read the plan at ${planPath} and execute it.` : PLAN_APPROVAL;
}

/** Mostly there is none, so a host that does not answer is no news for the user. A plan stays where it is. */
async function findPlan(sessionId: string): Promise<PendingPlanExecution | null> {
  try {
    return await window.windowBridge.getPendingPlanExecution(sessionId);
  } catch (error) {
    console.error('The host does not say whether a plan waits:', error);
    return null;
  }
}
