import { listRecords } from '@zentrove/core/json/is-record';

type JsonRecord = Record<string, unknown>;

/** Returns the blocks of all messages: texts, calls, results and others. */
export function listBlocks(messages: unknown): JsonRecord[] {
  return listRecords(messages).flatMap(({ content }) => listRecords(content));
}

/** Returns the results of failed calls that are a text. Reminders of the SDK may follow the error. */
export function listErrors(messages: unknown): (JsonRecord & { content: string })[] {
  const isError = (block: JsonRecord): block is JsonRecord & { content: string } =>
    Boolean(block.is_error) && typeof block.content === 'string';
  return listBlocks(messages).filter(isError);
}
