import type { Message, PermissionMode, TokenUsage } from '@zentrove/core';

/** A session as windows see it. The session list carries it without messages. */
export interface Session {
  id: string;
  workspaceId: string;
  workspaceName: string;
  /** Absent until the first message gives the session a title. */
  name?: string;
  lastMessageAt: number;
  createdAt?: number;
  messages: Message[];
  isProcessing: boolean;
  permissionMode?: PermissionMode;
  tokenUsage?: TokenUsage;
}

export interface CreateSessionOptions {
  name?: string;
  permissionMode?: PermissionMode;
}

export interface SendMessageOptions {
  /** The id of the window's own copy of the message, given back when the host has taken it. */
  optimisticMessageId?: string;
}
