import type { ThinkingLevel } from '@zentrove/core/models/thinking-levels';
import type { PermissionMode } from '@zentrove/core/permissions/permission';
import type { SessionFamily } from '@zentrove/core/sessions/stored-session';
import type { Outcome } from './outcome.ts';
import type { SessionStatus } from './session.ts';

/**
 * What a window can ask of one session: each command by its type, with what it carries and what it answers. The
 * session's id goes beside it.
 */
interface SessionCommands {
  flag: () => void;
  unflag: () => void;
  archive: () => void;
  unarchive: () => void;
  rename: (fields: { name: string }) => void;
  setSessionStatus: (fields: { state: SessionStatus }) => void;
  markRead: () => void;
  markUnread: () => void;
  /** Says at which session the user looks. With an empty id it is none. */
  setActiveViewing: (fields: { workspaceId: string }) => void;
  clearActiveViewing: (fields: { workspaceId: string }) => void;
  setPermissionMode: (fields: { mode: PermissionMode }) => void;
  setThinkingLevel: (fields: { level: ThinkingLevel }) => void;
  setImageModel: (fields: { model: string }) => void;
  updateWorkingDirectory: (fields: { dir: string }) => void;
  setSources: (fields: { sourceSlugs: string[] }) => void;
  setLabels: (fields: { labels: string[] }) => void;
  queueSendNow: (fields: { queueItemId: string }) => void;
  /** Takes the message out of the queue; the window puts it back into the composer. */
  queueEdit: (fields: { queueItemId: string }) => void;
  queueDelete: (fields: { queueItemId: string }) => void;
  /**
   * Takes the card of what an agent has drafted from all windows. Tells whether it was still there: only the window that has
   * closed it may have the draft sent.
   */
  closeDraft: (fields: { requestId: string }) => boolean;
  showInFinder: () => void;
  copyPath: () => CopyPathResult;
  shareToViewer: () => ShareResult;
  updateShare: () => ShareResult;
  revokeShare: () => ShareResult;
  /** Answers when the sign-in has ended. */
  startOAuth: (fields: { requestId: string }) => void;
  refreshTitle: () => RefreshTitleResult;
  /** Only a session without messages can change its connection. */
  setConnection: (fields: { connectionSlug: string }) => void;
  setPendingPlanExecution: (fields: { planPath: string }) => void;
  markCompactionComplete: () => void;
  /** Tells whether there was a plan. Only the window that has removed it may have it carried out. */
  clearPendingPlanExecution: () => boolean;
  getSessionFamily: () => SessionFamily | null;
  updateSiblingOrder: (fields: { orderedSessionIds: string[] }) => void;
  archiveCascade: () => CascadeResult;
  deleteCascade: () => CascadeResult;
}

export type SessionCommandType = keyof SessionCommands;
type FieldsOf<Type extends SessionCommandType> =
  Parameters<SessionCommands[Type]> extends [infer Fields] ? Fields : object;

/** The command of one type, or of any. */
export type SessionCommand<Type extends SessionCommandType = SessionCommandType> = {
  [Each in Type]: { type: Each } & FieldsOf<Each>;
}[Type];

/** What the command of one type answers, or that of any. */
export type SessionCommandResult<Type extends SessionCommandType = SessionCommandType> = ReturnType<
  SessionCommands[Type]
>;

export interface ShareResult extends Outcome {
  url?: string;
}

export interface RefreshTitleResult extends Outcome {
  title?: string;
}

export interface CopyPathResult {
  success: boolean;
  path?: string;
}

/** How many sessions a cascade has reached. */
export interface CascadeResult {
  count: number;
}
