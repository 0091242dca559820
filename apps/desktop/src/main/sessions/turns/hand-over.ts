import { AbortReason } from '@zentrove/core/agent/abort-reason';
import type { ManagedSession } from '../managed-session.ts';

/**
 * Lets the running turn end after the tool call that has left something for the user to do: a plan, a sign-in or a draft. What
 * waits in line goes on after the user's next message.
 */
export function handOver(session: ManagedSession, reason: AbortReason = AbortReason.AuthRequest): void {
  if (!session.turn) return;
  session.turn.awaitsUser = true;
  session.agent?.endAfterToolCall(reason);
}
