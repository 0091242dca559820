import { isRecord, listRecords } from '@zentrove/core/json/is-record';

/**
 * A weak model may call "functions.Bash", or pass a text or a list. Services refuse such a call in each later request, and the chat
 * could not go on.
 */
export function adaptCalls({ messages }: Record<string, unknown>): void {
  for (const block of listRecords(messages).flatMap(({ content }) => listRecords(content))) {
    if (block.type !== 'tool_use') continue;
    if (!isRecord(block.input)) block.input = {};
    block.name = String(block.name).replace(/[^\w-]/g, '_') || 'unknown';
  }
}
