import type { Message, PermissionMode, TokenUsage, Workspace } from '@zentrove/core';
import type { ClaudeAgent } from '@zentrove/shared/agent/claude-agent';
import type { SendMessageOptions, Session } from '../shared/session.ts';

/** The host's record of a session, which windows see as a `Session`. */
export interface ManagedSession {
  readonly id: string;
  readonly workspace: Workspace;
  readonly createdAt: number;
  readonly permissionMode: PermissionMode;
  readonly messages: Message[];
  /** Messages sent while a turn ran, which are not part of the transcript yet. */
  readonly queuedMessages: QueuedMessage[];
  name?: string;
  lastMessageAt: number;
  tokenUsage?: TokenUsage;
  /** Created by the first message and kept for all turns. */
  agent?: ClaudeAgent;
  isProcessing: boolean;
  stopRequested: boolean;
  /** Goes up when a turn ends. A turn that was given up knows by it that the session has moved on. */
  processingGeneration: number;
  /** What has arrived of a text that is still being written. */
  streamingText?: { text: string; turnId?: string };
}

export interface QueuedMessage {
  text: string;
  options: SendMessageOptions;
}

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
