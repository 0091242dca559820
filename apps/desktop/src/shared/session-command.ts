import type { ThinkingLevel } from '@zentrove/core/models/thinking-levels';
import type { PermissionMode } from '@zentrove/core/permissions/permission';
import type { DraftMessageRequest } from '@zentrove/core/requests/draft-message';
import type { BegunAnswers } from '@zentrove/core/requests/user-input';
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
  /**
   * Takes a waiting message back: its text goes before what stands in the composer, its files come along, and an approved draft
   * becomes a card again. Tells whether it still waited.
   */
  queueEdit: (fields: { queueItemId: string }) => boolean;
  queueDelete: (fields: { queueItemId: string }) => void;
  /** Keeps what the user has begun to answer, for windows that come later. */
  changeUserInput: (fields: { requestId: string; begun: BegunAnswers }) => void;
  /** Takes the card of what an agent has drafted from all windows. Tells whether it was still there. */
  closeDraftMessage: (fields: { requestId: string }) => boolean;
  /** Keeps a draft as the user has changed it, for windows that come later. */
  changeDraftMessage: (fields: { draft: DraftMessageRequest }) => void;
  /** Takes the card away too, and has the agent send the draft, as the user has changed it. Only the first window to ask is told true. */
  sendDraftMessage: (fields: { draft: DraftMessageRequest }) => boolean;
  /** Has the agent try once more what it could not send, by the message that has brought it the draft. Again, the first window wins. */
  retryDraftMessage: (fields: { messageId: string }) => boolean;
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
  /**
   * Accepts the newest plan. Only the first window to ask may tell the agent, and hears which mode takes the place of "Explore", where
   * no plan could be carried out. Any other one is told null.
   */
  acceptPlan: () => PermissionMode | null;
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
