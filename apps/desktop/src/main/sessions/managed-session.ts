import type { MessageSummary, SessionFields } from '@zentrove/core/sessions/stored-session';
import type { ClaudeAgent } from '@zentrove/shared/agent/claude/claude-agent';
import { pickSessionFields, summarizeMessages } from '@zentrove/shared/sessions/session-file';
import { getSessionPath } from '@zentrove/shared/sessions/session-folders';
import type { Message, PermissionMode, Session, TokenUsage, Workspace } from '#contract';
import { messageToStored } from './stored-message.ts';

/**
 * The host's record of a session, which windows see as a `Session`. Its stored fields lie beside the living ones, as a
 * copy of what the store says: `changeSession` changes them.
 */
export interface ManagedSession
  extends Readonly<Omit<SessionFields, 'workspaceRootPath' | 'lastUsedAt'>>, Partial<MessageSummary> {
  readonly workspace: Workspace;
  readonly permissionMode: PermissionMode;
  readonly lastMessageAt: number;
  tokenUsage?: TokenUsage;
  /** Entries are replaced, never changed: a window or a file may still hold the old one. */
  messages: Readonly<Message>[];
  /** False until something needs the transcript; until then only the first line of its file was read. */
  messagesLoaded: boolean;
  /** Created by the first message and kept for all turns. */
  agent?: ClaudeAgent;
  isProcessing: boolean;
  stopRequested: boolean;
  /** Goes up when a turn ends. A turn that was given up knows by it that the session has moved on. */
  processingGeneration: number;
  /** A text that is still being written, as far as it has arrived. It takes its place among the messages at its end. */
  arrivingText?: Readonly<Message>;
  /** What the running turn is doing, when that is worth a word. */
  currentStatus?: Session['currentStatus'];
  /** The user has sent the message of the running turn since the app started. See `turn-mode.ts`. */
  isUsersTurn: boolean;
  /** The user has chosen the permission mode since the app started. See `turn-mode.ts`. */
  isModeChosen: boolean;
  /** That of the last event that windows were told. */
  eventNumber: number;
}

/** What a session has when nothing runs in it and nothing of its transcript was read. */
export const AT_REST = {
  messagesLoaded: false,
  isProcessing: false,
  stopRequested: false,
  processingGeneration: 0,
  isUsersTurn: false,
  isModeChosen: false,
  eventNumber: 0,
} satisfies Partial<ManagedSession>;

/** Gives a session as the session list shows it, without its messages. */
export function toListedSession(managed: ManagedSession): Session {
  const { workspace, messagesLoaded, isProcessing, eventNumber, tokenUsage, currentStatus } = managed;
  // What the file says of its messages counts until they are loaded.
  const { messageCount, lastMessageRole, preview, lastFinalMessageId } = messagesLoaded
    ? summarizeMessages(managed.messages.map(messageToStored))
    : managed;
  return {
    queuedMessages: [],
    ...pickSessionFields(managed),
    messageCount,
    lastMessageRole,
    preview,
    lastFinalMessageId,
    workspaceId: workspace.id,
    workspaceName: workspace.name,
    messages: [],
    isProcessing,
    eventNumber,
    tokenUsage,
    currentStatus,
  };
}

/** Gives a session with its messages, which must be loaded. */
export function toSession(managed: ManagedSession): Session {
  const { workspace, id, messages, arrivingText } = managed;
  return {
    ...toListedSession(managed),
    messages: arrivingText ? [...messages, arrivingText] : messages,
    sessionFolderPath: getSessionPath(workspace.rootPath, id),
  };
}
