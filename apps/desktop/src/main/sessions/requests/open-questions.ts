import type { SessionEvent } from '#contract';
import { tellOfQuestion } from '../../notifications/turn-notice.ts';
import type { ManagedSession } from '../managed-session.ts';
import type { EventOfSession } from '../session-events.ts';
import { presentQuestion } from '../turns/foreign-sender.ts';
import { listAwaitedForms } from './auth-requests.ts';

/** Gives the questions for whose answers the work of a session waits, as windows hear of them. */
export function listOpenQuestions(session: ManagedSession): SessionEvent[] {
  const { id: sessionId, agent } = session;
  return [
    ...(agent?.getPendingPermissions() ?? []).map((request) => ({
      type: 'permission_request' as const,
      sessionId,
      request: presentQuestion(session, request),
    })),
    ...(agent?.getPendingUserInputRequests() ?? []).map((request) => ({
      type: 'request_user_input' as const,
      sessionId,
      request: { ...request, sessionId },
    })),
    ...listAwaitedForms(session),
  ];
}

/** Calls the user when the work of a session begins to wait for him. To be called with all that windows hear of it. */
export function callForAnswer(session: ManagedSession, { type }: EventOfSession): void {
  const [question, ...others] = listOpenQuestions(session);
  if (question?.type === type && others.length === 0) tellOfQuestion(session);
}
