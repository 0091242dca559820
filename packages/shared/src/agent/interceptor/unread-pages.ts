import { listErrors } from './message-blocks.ts';

const NO_PAGES = /^pdftoppm is not installed\. .*/;
const ADVICE =
  'Single pages of a PDF cannot be read on this computer. Call Read again without `pages`, which reads the whole PDF. Only if that fails, extract the text, or ask the user to install poppler-utils.';

/**
 * Reading single pages of a PDF needs a program that few computers have. The SDK demands it for long PDFs, although it can read them as
 * a whole exactly where that program is missing.
 */
export function explainUnreadPages({ messages }: Record<string, unknown>): void {
  for (const error of listErrors(messages)) error.content = error.content.replace(NO_PAGES, ADVICE);
}
