import { isRecord } from '@zentrove/core/json/is-record';
import { toPromptLine } from '@zentrove/core/text/prompt-text';

/**
 * The SDK tells the model in which folder it works, letter by letter. The folder may have come with the workspace of a stranger,
 * and a name of several lines would go on as an order of the app.
 */
export function keepFolderInLine(body: Record<string, unknown>, folder = process.cwd()): void {
  const line = toPromptLine(folder);
  if (line === folder) return;
  const tidy = (text: string) => text.replaceAll(folder, () => line);
  if (typeof body.system === 'string') body.system = tidy(body.system);
  for (const block of Array.isArray(body.system) ? body.system.filter(isRecord) : []) {
    if (typeof block.text === 'string') block.text = tidy(block.text);
  }
}
