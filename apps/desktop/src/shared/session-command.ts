import type { ThinkingLevel } from '@zentrove/core/models/thinking-levels';
import type { PermissionMode } from '@zentrove/core/permissions/permission';
import type { SessionFamily } from '@zentrove/core/sessions/stored-session';
import type { Outcome } from './outcome.ts';
import type { SessionStatus } from './session.ts';

/** What a window asks of one session, told apart by `type`. The session's id goes beside it. */
export type SessionCommand =
  | { type: 'flag' }
  | { type: 'unflag' }
  | { type: 'archive' }
  | { type: 'unarchive' }
  | { type: 'rename'; name: string }
  | { type: 'setSessionStatus'; state: SessionStatus }
  | { type: 'markRead' }
  | { type: 'markUnread' }
  /** Says at which session the user looks. With an empty id it is none. */
  | { type: 'setActiveViewing'; workspaceId: string }
  | { type: 'clearActiveViewing'; workspaceId: string }
  | { type: 'setPermissionMode'; mode: PermissionMode }
  | { type: 'setThinkingLevel'; level: ThinkingLevel }
  | { type: 'setImageModel'; model: string }
  | { type: 'updateWorkingDirectory'; dir: string }
  | { type: 'setSources'; sourceSlugs: string[] }
  | { type: 'setLabels'; labels: string[] }
  | { type: 'queueSendNow'; queueItemId: string }
  /** Takes the message out of the queue; the window puts it back into the composer. */
  | { type: 'queueEdit'; queueItemId: string }
  | { type: 'queueDelete'; queueItemId: string }
  | { type: 'showInFinder' }
  | { type: 'copyPath' }
  | { type: 'shareToViewer' }
  | { type: 'updateShare' }
  | { type: 'revokeShare' }
  /** Answers when the sign-in has ended. */
  | { type: 'startOAuth'; requestId: string }
  | { type: 'refreshTitle' }
  /** Only a session without messages can change its connection. */
  | { type: 'setConnection'; connectionSlug: string }
  | { type: 'setPendingPlanExecution'; planPath: string }
  | { type: 'markCompactionComplete' }
  | { type: 'clearPendingPlanExecution' }
  | { type: 'getSessionFamily' }
  | { type: 'updateSiblingOrder'; orderedSessionIds: string[] }
  | { type: 'archiveCascade' }
  | { type: 'deleteCascade' };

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

export type SessionCommandResult =
  | void
  | ShareResult
  | RefreshTitleResult
  | CopyPathResult
  | CascadeResult
  | SessionFamily
  | null;
