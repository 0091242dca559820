import type { Message, TurnMetrics } from '@zentrove/core/messages/message';
import type { PermissionMode } from '@zentrove/core/permissions/permission';
import type {
  QueuedMessageOptions,
  SessionHeader,
  StoredQueuedMessageItem,
} from '@zentrove/core/sessions/stored-session';

/** The id of one of the workspace's statuses. */
export type SessionStatus = string;

/** The fields of a stored session that windows have no use for. */
type HostOnlyField =
  | 'workspaceRootPath'
  | 'sdkSessionId'
  | 'sdkCwd'
  | 'lastUsedAt'
  | 'connectionLocked'
  | 'pendingPlanExecution'
  | 'todoState';

/** A session as windows see it: what is stored of it, and what goes on in it. */
export interface Session extends Partial<Omit<SessionHeader, HostOnlyField>> {
  id: string;
  workspaceId: string;
  workspaceName: string;
  /** The time of the last question or answer, by which sessions are listed. */
  lastMessageAt: number;
  /** Empty in the session list. Includes what has arrived of a text that is still being written. */
  messages: Message[];
  /** Messages that wait for the running turn to end. They are no part of the transcript yet. */
  queuedMessages: StoredQueuedMessageItem[];
  isProcessing: boolean;
  /** The last event that this record includes. */
  eventNumber?: number;
  /** What draws its pictures, once the user has chosen that. It holds until the app ends. */
  imageModel?: string;
  /** Given with the messages, and with a new session. */
  sessionFolderPath?: string;

  /** Window only: the session is being shared, or gets a new title. */
  isAsyncOperationOngoing?: boolean;
  isRegeneratingTitle?: boolean;
  /** What the running turn is doing, when that is worth a word. */
  currentStatus?: { message: string; statusType?: string };
}

/** What is left out comes from the workspace's defaults, and for a child session from its parent. */
export interface CreateSessionOptions {
  name?: string;
  permissionMode?: PermissionMode;
  /** "user_default" for that of the workspace, "none" for the session's own folder, or a path. */
  workingDirectory?: string;
  model?: string;
  llmConnection?: string;
  /** "mini" makes a session for one quick edit, which is done when its turn ends. */
  systemPromptPreset?: string;
  /** The path of the one file that the user wants changed. Until the app ends, he is not asked about it again. */
  fileToChange?: string;
  /** Windows show hidden sessions in no list and tell nobody of their end. */
  hidden?: boolean;
  sessionStatus?: SessionStatus;
  labels?: string[];
  isFlagged?: boolean;
  enabledSourceSlugs?: string[];
}

export interface SendMessageOptions extends QueuedMessageOptions {
  /** The id of the window's own copy of the message, given back when the host has taken it. */
  optimisticMessageId?: string;
  /** A running turn is stopped, and this message goes before all that wait. */
  immediate?: boolean;
}

/** Says which message started a turn that has ended, and what the turn took. */
export interface CompletedTurn {
  userMessageId: string;
  turnMetrics: TurnMetrics;
}

/** What a new chat begins with. The text waits in the composer until the user sends it. */
export interface NewChatActionParams {
  input?: string;
  name?: string;
}
