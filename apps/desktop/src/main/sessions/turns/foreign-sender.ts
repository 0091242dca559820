import type { PermissionRequest } from '#contract';
import type { ManagedSession } from '../managed-session.ts';

// What the user is asked, and may answer, while his agent works for something that he has not allowed.

/** Ties a question of the agent to its session, and tells the user when it is not about a message of his own. */
export function presentQuestion(
  { id: sessionId, turn }: ManagedSession,
  request: Omit<PermissionRequest, 'sessionId'>,
): PermissionRequest {
  const sender = turn?.isUsersTurn ? undefined : turn?.foreignSender;
  if (!sender) return { ...request, sessionId };
  const { explanation, covers: alwaysAllows } = sender;
  return { ...request, sessionId, details: [explanation, ...(request.details ?? [])], alwaysAllows };
}

/** The rest of the turn is as if the user had sent its message. */
export function allowSender({ turn }: ManagedSession): void {
  if (!turn?.foreignSender || turn.isUsersTurn) return;
  turn.isUsersTurn = true;
  turn.foreignSender.allow();
}
