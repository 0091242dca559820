import type { StoredMessage } from '@zentrove/core/sessions/stored-session';
import type { Message } from '#contract';

type StoredField = Exclude<keyof StoredMessage, 'id' | 'type'>;

/** What is stored of a message, in the order of its line. A record, so that the type checker misses none. */
const storedFields: Record<StoredField, true> = {
  content: true,
  timestamp: true,
  toolName: true,
  toolUseId: true,
  toolInput: true,
  toolResult: true,
  toolStatus: true,
  toolDuration: true,
  toolIntent: true,
  toolDisplayName: true,
  toolDisplayMeta: true,
  parentToolUseId: true,
  taskId: true,
  shellId: true,
  elapsedSeconds: true,
  isBackground: true,
  isError: true,
  attachments: true,
  badges: true,
  isIntermediate: true,
  turnId: true,
  turnMetrics: true,
  errorCode: true,
  errorTitle: true,
  errorDetails: true,
  errorOriginal: true,
  errorCanRetry: true,
  ultrathink: true,
  planPath: true,
  authRequestId: true,
  authRequestType: true,
  authSourceSlug: true,
  authSourceName: true,
  authStatus: true,
  authCredentialMode: true,
  authHeaderName: true,
  authHeaderNames: true,
  authLabels: true,
  authDescription: true,
  authHint: true,
  authSourceLogo: true,
  authSourceUrl: true,
  authPasswordRequired: true,
  authError: true,
  authEmail: true,
  authWorkspace: true,
  authShopDomain: true,
  statusType: true,
};
const STORED_FIELDS = Object.keys(storedFields) as StoredField[];

/** What has another name in the file, or none. */
const otherFields: Record<Exclude<keyof Message | keyof StoredMessage, StoredField>, true> = {
  id: true,
  type: true,
  role: true,
  isStreaming: true,
  isPending: true,
  infoLevel: true,
};

/** A message that has not changed keeps its stored form, which the writer knows again. */
const storedForms = new WeakMap<Message, StoredMessage>();

export function messageToStored(message: Message): StoredMessage {
  const stored = storedForms.get(message) ?? { id: message.id, type: message.role, ...pickStored(message) };
  storedForms.set(message, stored);
  return stored;
}

export function storedToMessage(stored: StoredMessage): Message {
  const fields = pickStored(stored);
  const message = {
    id: stored.id,
    role: stored.type,
    ...fields,
    timestamp: fields.timestamp ?? Date.now(),
  };
  storedForms.set(message, stored);
  return message;
}

function pickStored(source: Message | StoredMessage): Pick<StoredMessage, StoredField> {
  const fields = STORED_FIELDS.filter((field) => source[field] !== undefined);
  // What only a newer version knows of a message stays with it.
  const unknown = Object.entries(source).filter(
    ([field]) => !(field in storedFields) && !(field in otherFields),
  );
  return Object.fromEntries([...fields.map((field) => [field, source[field]]), ...unknown]) as Pick<
    StoredMessage,
    StoredField
  >;
}
