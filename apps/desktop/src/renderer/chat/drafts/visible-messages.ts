import {
  extractDraftTransportConfirmation,
  parseDraftTransportResult,
} from '@zentrove/core/requests/draft-result';
import type { Message } from '#contract';

/**
 * Leaves out of a conversation what agents tell the app and not the user: whether they have sent a draft. A message stays the same
 * object for as long as it says the same, so that its card is not drawn again.
 */
export function getVisibleMessages(messages: readonly Message[]): readonly Message[] {
  if (!messages.some(isHiddenInPart)) return messages;
  return messages.flatMap((message) => (isHiddenInPart(message) ? (getVisiblePart(message) ?? []) : message));
}

const visibleParts = new WeakMap<Message, Message | null>();

function isHiddenInPart({ role, content, isStreaming }: Message): boolean {
  if (role !== 'assistant') return false;
  return content.includes(RESULT) || Boolean(isStreaming && findArrivingResult(content) !== undefined);
}

function getVisiblePart(message: Message): Message | null {
  const known = visibleParts.get(message);
  if (known !== undefined) return known;
  const content = getVisibleText(message);
  const part = content === undefined ? null : content === message.content ? message : { ...message, content };
  visibleParts.set(message, part);
  return part;
}

/** Gives nothing for a message that is a result and no more. */
function getVisibleText({ content, isStreaming }: Message): string | undefined {
  if (parseDraftTransportResult(content)) return extractDraftTransportConfirmation(content);
  const start = isStreaming ? findArrivingResult(content) : undefined;
  return start === undefined ? content : content.slice(0, start).trimEnd() || undefined;
}

const RESULT = 'send_draft_message_result';
const BEGINNING = `{"action":"${RESULT}"`;

/** Finds a result of which only the beginning has arrived, and which would be seen for a moment. */
function findArrivingResult(content: string): number | undefined {
  const start = content.lastIndexOf('```json');
  if (start === -1) return undefined;
  const written = content.slice(start + '```json'.length);
  if (written.includes('```')) return undefined;
  const text = written.slice(0, 200).replaceAll(/\s/g, '');
  return text.startsWith(BEGINNING) || BEGINNING.startsWith(text) ? start : undefined;
}
