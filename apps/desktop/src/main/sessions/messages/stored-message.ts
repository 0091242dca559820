import { isWholeIcon } from '@zentrove/core/icons/icon-value';
import { isListOf, isNumber, isText, isYesOrNo, type Check } from '@zentrove/core/json/checks';
import { isRecord } from '@zentrove/core/json/is-record';
import type { StoredMessage } from '@zentrove/core/sessions/stored-session';
import type { Message } from '#contract';

type StoredField = Exclude<keyof StoredMessage, 'id' | 'type'>;

const isTextOrNone: Check = (value) => value === undefined || isText(value);
const isWholeIconOrNone: Check = (value) => value === undefined || isWholeIcon(value);
const isRecordWith =
  (form: Record<string, Check>): Check =>
  (value) =>
    isRecord(value) && Object.entries(form).every(([name, check]) => check(value[name]));
const isAttachment = isRecordWith({
  name: isText,
  type: isTextOrNone,
  mimeType: isTextOrNone,
  storedPath: isTextOrNone,
});
const isBadge = isRecordWith({
  type: isText,
  label: isText,
  start: isNumber,
  end: isNumber,
  iconDataUrl: isTextOrNone,
  filePath: isTextOrNone,
  collapsedLabel: isTextOrNone,
});

/**
 * What is stored of a message, in the order of its line, and the form that it must have. A record, so that the type checker
 * misses none.
 */
const storedFields: Record<StoredField, Check> = {
  content: isText,
  timestamp: isNumber,
  toolName: isText,
  toolUseId: isText,
  toolInput: isRecord,
  toolResult: isText,
  toolStatus: isText,
  toolDuration: isNumber,
  toolIntent: isText,
  toolDisplayName: isText,
  toolDisplayMeta: isRecordWith({ displayName: isText, iconDataUrl: isWholeIconOrNone }),
  parentToolUseId: isText,
  taskId: isText,
  shellId: isText,
  elapsedSeconds: isNumber,
  isBackground: isYesOrNo,
  isError: isYesOrNo,
  attachments: isListOf(isAttachment),
  badges: isListOf(isBadge),
  isIntermediate: isYesOrNo,
  isUnheard: isYesOrNo,
  turnId: isText,
  turnMetrics: isRecord,
  errorCode: isText,
  errorTitle: isText,
  errorDetails: isListOf(isText),
  errorOriginal: isText,
  errorCanRetry: isYesOrNo,
  ultrathink: isYesOrNo,
  planPath: isText,
  authRequestId: isText,
  authRequestType: isText,
  authSourceSlug: isText,
  authSourceName: isText,
  authStatus: isText,
  authCredentialMode: isText,
  authHeaderName: isText,
  authHeaderNames: isListOf(isText),
  authLabels: isRecord,
  authDescription: isText,
  authHint: isText,
  authSourceLogo: isText,
  authSourceUrl: isText,
  authPasswordRequired: isYesOrNo,
  authError: isText,
  authEmail: isText,
  authWorkspace: isText,
  authShopDomain: isText,
  statusType: isText,
};
const STORED_FIELDS = Object.keys(storedFields) as StoredField[];

/** What has another name in the file, or none. "isQueued" marks a message of an older file that still waits for its turn. */
const otherFields: Record<Exclude<keyof Message | keyof StoredMessage, StoredField> | 'isQueued', true> = {
  id: true,
  type: true,
  role: true,
  isStreaming: true,
  isPending: true,
  infoLevel: true,
  isResultCut: true,
  isQueued: true,
};

/** A message that has not changed keeps its stored form, which the writer knows again. */
const storedForms = new WeakMap<Message, StoredMessage>();

export function messageToStored(message: Message): StoredMessage {
  const stored = storedForms.get(message) ?? { id: message.id, type: message.role, ...pickStored(message) };
  storedForms.set(message, stored);
  return stored;
}

/** The file may come from anybody. A value that nobody could draw would take the whole window down, and stays there. */
export function storedToMessage(stored: StoredMessage): Message {
  const fields = pickStored(stored);
  for (const field of STORED_FIELDS) {
    if (fields[field] !== undefined && !storedFields[field](fields[field])) delete fields[field];
  }
  const message = {
    id: stored.id,
    role: stored.type,
    ...fields,
    timestamp: fields.timestamp ?? Date.now(),
  };
  storedForms.set(message, stored);
  return message;
}

/** Of a long transcript this is done for each message at once. */
function pickStored(source: Message | StoredMessage): Pick<StoredMessage, StoredField> {
  const picked: Record<string, unknown> = {};
  for (const field of STORED_FIELDS) if (source[field] !== undefined) picked[field] = source[field];
  // What only a newer version knows of a message stays with it.
  for (const [field, value] of Object.entries(source)) {
    if (!(field in storedFields) && !(field in otherFields)) picked[field] = value;
  }
  return picked as Pick<StoredMessage, StoredField>;
}
