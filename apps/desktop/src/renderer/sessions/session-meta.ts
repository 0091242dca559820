import type { Message, Session } from '#contract';

const COPIED_FIELDS = [
  ...(['id', 'workspaceId', 'name', 'preview', 'createdAt', 'lastMessageAt', 'lastMessageRole'] as const),
  ...(['isProcessing', 'isFlagged', 'isArchived', 'hidden', 'hasUnread', 'lastReadMessageId'] as const),
  ...([
    'sessionStatus',
    'labels',
    'permissionMode',
    'thinkingLevel',
    'imageModel',
    'model',
    'llmConnection',
    'tokenUsage',
  ] as const),
  ...(['workingDirectory', 'enabledSourceSlugs', 'sharedUrl'] as const),
] satisfies (keyof Session)[];

type CopiedFields = Pick<Session, (typeof COPIED_FIELDS)[number]>;

/** What lists, filters and badges use of a session. It carries no messages. */
export interface SessionMeta extends CopiedFields {
  /** The session is being shared, or gets a new title. */
  isAsyncOperationOngoing?: boolean;
  /** The agent waits for a password or a key. */
  awaitsSecret?: boolean;
  lastFinalMessageId?: string;
  messageCount: number;
}

export function extractSessionMeta(session: Session): SessionMeta {
  return {
    ...(Object.fromEntries(COPIED_FIELDS.map((field) => [field, session[field]])) as unknown as CopiedFields),
    isAsyncOperationOngoing: session.isAsyncOperationOngoing ?? session.isRegeneratingTitle,
    awaitsSecret: session.isProcessing && isSecretAwaited(session.messages),
    lastFinalMessageId: session.lastFinalMessageId ?? findLastFinalMessageId(session.messages),
    // The host has counted those that the window has not loaded.
    messageCount: (session.messageCount ?? 0) + session.messages.length,
  };
}

/** The form for it stands in the running turn. */
function isSecretAwaited(messages: Message[]): boolean {
  const last = messages.findLast(({ role }) => role === 'user' || role === 'auth-request');
  return last?.authRequestType === 'credential' && last.authStatus === 'pending';
}

/** The last answer to the user, as opposed to what the agent says while it works. */
export function findLastFinalMessageId(messages: Message[]): string | undefined {
  return messages.findLast(
    ({ role, isIntermediate }) => (role === 'assistant' || role === 'plan') && !isIntermediate,
  )?.id;
}
