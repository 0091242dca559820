import type { PendingPlanExecution } from '@zentrove/core/sessions/stored-session';
import { isSdkCommand } from '@zentrove/shared/agent/claude/user-message';
import {
  clearPendingPlanExecution,
  getPendingPlanExecution,
  markCompactionComplete,
  setPendingPlanExecution,
} from '@zentrove/shared/sessions/session-changes';
import { getSessionPath } from '@zentrove/shared/sessions/session-folders';
import { sessionLog } from '../../logger.ts';
import type { ManagedSession } from './managed-session.ts';
import { readOwnMarks, setOwnMark } from './own-marks.ts';
import { returnPlan } from './plan-acceptance.ts';

// The user can accept a plan and have the conversation compacted first. Then the plan waits for that compaction, and for nothing
// else. Afterwards a window carries it out, by itself: so only a plan counts that was accepted here, whatever the session's file
// says.

/** The paths of those that were accepted in this run. The mark is for the next one, and may find no place on the disk. */
const accepted = new WeakMap<ManagedSession, string>();

/** Has a plan wait for the compaction that comes next. Rejects when the plan cannot be kept, and then it does not wait either. */
export async function keepPlan(session: ManagedSession, planPath: string): Promise<void> {
  const { id, workspace } = session;
  try {
    const isKept = await setPendingPlanExecution(workspace.rootPath, id, planPath);
    if (!isKept) throw new Error('The file of this chat cannot be read. Try again in a moment.');
  } catch (error) {
    dropPlan(session);
    returnPlan(session);
    throw error;
  }
  accepted.set(session, planPath);
  setOwnMark(keyOf(session), planPath);
  sessionLog.info(`Session ${id}: set pending plan execution for ${planPath}`);
}

/** Gives the plan that waits in a session. */
export function findPlan(session: ManagedSession): PendingPlanExecution | null {
  const plan = getPendingPlanExecution(session.workspace.rootPath, session.id);
  return plan && isAccepted(session, plan) ? plan : null;
}

/** Ends the wait. Tells whether a plan may be carried out now: of several windows that would do so, only one hears that. */
export async function takePlan(session: ManagedSession): Promise<boolean> {
  const isOurs = findPlan(session) !== null;
  const hadPlan = await clearPendingPlanExecution(session.workspace.rootPath, session.id);
  forgetPlan(session);
  return isOurs && hadPlan;
}

/** To be called with each message of the user. Whatever he says takes the place of a plan that waits, but for its compaction. */
export function replacePlan(session: ManagedSession, text: string): void {
  if (!session.pendingPlanExecution?.awaitingCompaction || !isSdkCommand(text)) dropPlan(session);
}

/** To be called when the conversation is compacted. An agent that does so to have room was not asked to. */
export function notePlanCompaction(session: ManagedSession): void {
  const { id, workspace, turn, pendingPlanExecution, leftForUser = [] } = session;
  if (!pendingPlanExecution || !isAccepted(session, pendingPlanExecution)) return;
  if (!turn || !isSdkCommand(turn.question.content)) return;
  // A window sends the plan in a moment. What has waited longer comes after it.
  session.leftForUser = [...leftForUser, pendingPlanExecution.planPath];
  markCompactionComplete(workspace.rootPath, id).catch((error: unknown) =>
    sessionLog.error('Cannot note the end of a compaction in session', id, error),
  );
}

/**
 * To be called when a message has had its turn, or will never have one. If it was the compaction that a plan still waits for, that
 * has failed or was stopped.
 */
export function endPlanWait(session: ManagedSession, text: string): void {
  const { pendingPlanExecution, queuedMessages = [] } = session;
  if (!pendingPlanExecution?.awaitingCompaction || !isSdkCommand(text)) return;
  if (!queuedMessages.some(({ content }) => isSdkCommand(content))) dropPlan(session);
}

function dropPlan(session: ManagedSession): void {
  const { id, workspace, pendingPlanExecution } = session;
  if (pendingPlanExecution) forgetPlan(session);
  clearPendingPlanExecution(workspace.rootPath, id).catch((error: unknown) =>
    sessionLog.warn('Cannot drop the waiting plan of session', id, error),
  );
}

function isAccepted(session: ManagedSession, { planPath }: PendingPlanExecution): boolean {
  return accepted.get(session) === planPath || readOwnMarks()[keyOf(session)] === planPath;
}

/** A later session may lie in the same folder, by whomever. */
export function forgetPlan(session: ManagedSession): void {
  accepted.delete(session);
  setOwnMark(keyOf(session), undefined);
}

function keyOf({ id, workspace }: ManagedSession): string {
  return `plan:${getSessionPath(workspace.rootPath, id)}`;
}
