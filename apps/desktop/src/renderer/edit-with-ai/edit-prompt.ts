import { toPromptLine, toPromptText } from '@zentrove/core/text/prompt-text';
import type { ContentBadge } from '#contract';
import type { EditContext } from './edit-contexts.ts';

/**
 * Puts in front of what the user has written what it is about. The badge has the conversation show the name of that alone.
 * Names and paths may come from a stranger: none of them ends its line and goes on in the words of the app.
 */
export function buildEditPrompt(
  { label, filePath, context }: EditContext,
  instructions: string,
): { prompt: string; badges: [ContentBadge] } {
  const lines = [
    '<edit_request>',
    `<label>${keepIn(toPromptLine(label))}</label>`,
    `<file>${keepIn(toPromptLine(filePath))}</file>`,
    ...(context ? [`<context>${keepIn(toPromptText(context))}</context>`] : []),
    '</edit_request>',
  ];
  const rawText = `${lines.join('\n')}\n\n`;
  return {
    prompt: rawText + instructions,
    badges: [{ type: 'context', label, rawText, start: 0, end: rawText.length, collapsedLabel: label }],
  };
}

/** Any other bracket of a name or path stays, so that the agent finds the file. */
function keepIn(text: string): string {
  return text.replaceAll(/<(?=\s*(?:\/\s*)?(?:label|file|context)\s*>)/gi, '&lt;');
}
