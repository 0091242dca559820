import type { SessionCommand, SessionCommandResult } from '#contract';
import type { SessionManager } from '../session-manager.ts';

/** Does what a window asks of one session. */
export function runSessionCommand(
  sessionManager: SessionManager,
  sessionId: string,
  command: SessionCommand,
): SessionCommandResult | Promise<SessionCommandResult> {
  switch (command.type) {
    case 'markRead':
      return sessionManager.markSessionRead(sessionId);
    case 'setActiveViewing':
      return sessionManager.setActiveViewingSession(sessionId, command.workspaceId);
    case 'clearActiveViewing':
      return sessionManager.clearActiveViewingSession(command.workspaceId);
    default:
      throw new Error(`Unknown session command: ${JSON.stringify(command)}`);
  }
}
