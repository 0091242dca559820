import { printable } from '../logging/printable.ts';

// Names, paths and notes may come from a stranger's workspace or a synced file. Within a prompt they stay what they are:
// none of them ends the block in which it stands and goes on in the words of the app.

/** The tags in which the app, or the agent SDK, speaks to the model. */
const APP_TAGS = [
  'vorla_agent_environment',
  'project_context_files',
  'session_state',
  'sources',
  'source_issue',
  'workspace_capabilities',
  'working_directory',
  'working_directory_context',
  'conversation_recovery',
  'skill',
  'system-reminder',
  'add_connected_app_request',
  'edit_request',
];
// Blanks are matched one way only: a long run of them would take minutes otherwise.
const APP_TAG = new RegExp(String.raw`<(?=\s*(?:/\s*)?(?:${APP_TAGS.join('|')})(?![\w-]))`, 'gi');

/** Gives a foreign text of any number of lines for a prompt. All but the app's own tags stays as it is. */
export function toPromptText(text: string): string {
  return text.replaceAll(APP_TAG, '&lt;');
}

/** Gives a foreign name, path or note that has one line of a prompt. */
export function toPromptLine(text: string): string {
  return toPromptText(text).replaceAll(/[\p{Cc}\u2028\u2029]/gu, (character) => printable(character));
}

/** Gives a foreign text for an attribute in double quotes. */
export function toPromptAttribute(text: string): string {
  return toPromptLine(text).replaceAll('"', '&quot;');
}
