import type { Message, PermissionMode, TokenUsage, Workspace } from '@zentrove/core';
import type { ClaudeAgent } from '@zentrove/shared/agent/claude-agent';
import type { SessionFields, StoredQueuedMessageItem } from '@zentrove/shared/sessions/stored-session';
import type { Session } from '../shared/session.ts';

/** The host's record of a session, which windows see as a `Session`. Its stored fields lie beside the living ones. */
export interface ManagedSession extends Omit<SessionFields, 'workspaceRootPath' | 'lastUsedAt'> {
  readonly workspace: Workspace;
  permissionMode: PermissionMode;
  lastMessageAt: number;
  tokenUsage?: TokenUsage;
  /** Entries are replaced, never changed: a window or a file may still hold the old one. */
  messages: Readonly<Message>[];
  /** False until something needs the transcript; until then only the first line of its file was read. */
  messagesLoaded: boolean;
  /** Messages sent while a turn ran, which are not part of the transcript yet. */
  queuedMessages: StoredQueuedMessageItem[];
  /** Created by the first message and kept for all turns. */
  agent?: ClaudeAgent;
  isProcessing: boolean;
  stopRequested: boolean;
  /** Goes up when a turn ends. A turn that was given up knows by it that the session has moved on. */
  processingGeneration: number;
  /** What has arrived of a text that is still being written. */
  streamingText?: { text: string; turnId?: string };
}

/** What a session has when nothing runs in it and nothing of its transcript was read. */
export const AT_REST = {
  messagesLoaded: false,
  isProcessing: false,
  stopRequested: false,
  processingGeneration: 0,
} satisfies Partial<ManagedSession>;

export function toSession(managed: ManagedSession): Session {
  const { id, workspace, name, createdAt, lastMessageAt, messages } = managed;
  const { isProcessing, permissionMode, tokenUsage } = managed;
  return {
    id,
    workspaceId: workspace.id,
    workspaceName: workspace.name,
    name,
    createdAt,
    lastMessageAt,
    messages,
    isProcessing,
    permissionMode,
    tokenUsage,
  };
}
