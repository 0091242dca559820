import { PERMISSION_MODES } from '@zentrove/core/permissions/permission';
import type { SessionCommand, SessionCommandResult, SessionCommandType } from '#contract';
import type { SessionManager } from '../session-manager.ts';

/**
 * What windows cannot ask of a session yet. Whoever builds a command takes it off this list, and the type checker asks for
 * it below.
 */
type UnservedCommand =
  | 'flag'
  | 'unflag'
  | 'archive'
  | 'unarchive'
  | 'rename'
  | 'setSessionStatus'
  | 'markUnread'
  | 'setThinkingLevel'
  | 'setImageModel'
  | 'updateWorkingDirectory'
  | 'setSources'
  | 'setLabels'
  | 'showInFinder'
  | 'copyPath'
  | 'shareToViewer'
  | 'updateShare'
  | 'revokeShare'
  | 'startOAuth'
  | 'refreshTitle'
  | 'setConnection'
  | 'setPendingPlanExecution'
  | 'markCompactionComplete'
  | 'clearPendingPlanExecution'
  | 'getSessionFamily'
  | 'updateSiblingOrder'
  | 'archiveCascade'
  | 'deleteCascade';

type ServedCommand = Exclude<SessionCommandType, UnservedCommand>;

/** The session that a command is for, as the window names it. */
interface Target {
  manager: SessionManager;
  sessionId: string;
  workspaceId?: string;
}

const commands: {
  [Type in ServedCommand]: (
    target: Target,
    command: SessionCommand<Type>,
  ) => SessionCommandResult<Type> | Promise<SessionCommandResult<Type>>;
} = {
  markRead: ({ manager, sessionId, workspaceId }) => manager.markSessionRead(sessionId, workspaceId),
  setPermissionMode: ({ manager, sessionId, workspaceId }, { mode }) => {
    if (!PERMISSION_MODES.includes(mode)) throw new Error(`Invalid permission mode: ${String(mode)}`);
    manager.setPermissionMode(sessionId, mode, workspaceId);
  },
  queueSendNow: ({ manager, sessionId, workspaceId }, { queueItemId }) =>
    manager.sendQueuedNow(sessionId, queueItemId, workspaceId),
  // The window has the text, and puts it into its composer.
  queueEdit: ({ manager, sessionId, workspaceId }, { queueItemId }) =>
    manager.removeQueued(sessionId, queueItemId, workspaceId),
  queueDelete: ({ manager, sessionId, workspaceId }, { queueItemId }) =>
    manager.removeQueued(sessionId, queueItemId, workspaceId),
  setActiveViewing: ({ manager, sessionId }, { workspaceId }) =>
    manager.setActiveViewingSession(sessionId, workspaceId),
  clearActiveViewing: ({ manager }, { workspaceId }) => manager.clearActiveViewingSession(workspaceId),
};

/** Does what a window asks of one session. */
export function runSessionCommand(
  manager: SessionManager,
  sessionId: string,
  command: SessionCommand,
  workspaceId?: string,
): SessionCommandResult | Promise<SessionCommandResult> {
  if (!isServed(command)) throw new Error(`Unknown session command: ${JSON.stringify(command)}`);
  return run({ manager, sessionId, workspaceId }, command);
}

function run<Type extends ServedCommand>(target: Target, command: SessionCommand<Type>) {
  return commands[command.type](target, command);
}

function isServed(command: SessionCommand): command is SessionCommand<ServedCommand> {
  return Object.hasOwn(commands, command.type);
}
