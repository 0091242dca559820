import { listRecords } from '@zentrove/core/json/is-record';
import { mayBeClaude } from '@zentrove/core/models/models';
import { listDocuments } from './refused-documents.ts';

const text =
  '[If you cannot see the pages of a PDF, never guess what it says. Extract its text with a command, or tell the user that you cannot read it.]';

/** Servers such as Ollama leave out PDFs without an error. The model would only read that the file was read, and make up its text. */
export function warnOfDroppedDocuments({ model, messages }: Record<string, unknown>): void {
  if (mayBeClaude(model)) return;
  for (const message of listRecords(messages)) {
    if (listDocuments([message]).length === 0) continue;
    message.content = [...listRecords(message.content), { type: 'text', text }];
  }
}
