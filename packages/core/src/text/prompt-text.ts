import { printable } from '../logging/printable.ts';

// Names, paths and notes may come from a stranger's workspace or a synced file. Within a prompt they stay what they are:
// none of them ends the block in which it stands and goes on in the words of the app.

/** In which the agent SDK speaks to the model, also behind the result of a tool. */
const REMINDER = 'system-reminder';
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
  REMINDER,
  'add_connected_app_request',
  'edit_request',
];

/** The model reads a tag in capitals too, with blanks in it, and with signs that nobody sees. */
const TAG = /<(?=[\s\p{Cf}]*(?:\/[\s\p{Cf}]*)?([\w-][\w\p{Cf}-]*))/giu;

const HIDDEN_SIGNS = /\p{Cf}+/gu;

function withoutTags(text: string, names: string[]): string {
  return text.replaceAll(TAG, (bracket, written: string) => {
    const visible = written.replaceAll(HIDDEN_SIGNS, '');
    const name = visible.normalize('NFKC').toLowerCase();
    // A hidden sign may also stand for the end of the name.
    const isTag = visible === written ? names.includes(name) : names.some((tag) => name.startsWith(tag));
    return isTag ? '&lt;' : bracket;
  });
}

/** Gives a foreign text of any number of lines for a prompt. All but the app's own tags stays as it is. */
export function toPromptText(text: string): string {
  return withoutTags(text, APP_TAGS);
}

/** Gives a foreign text that the model may write down again, such as a page of XML. Only the tags of reminders do not stay. */
export function withoutReminders(text: string): string {
  return withoutTags(text, [REMINDER]);
}

/** Gives a foreign name, path or note that has one line of a prompt. */
export function toPromptLine(text: string): string {
  return toPromptText(text).replaceAll(/[\p{Cc}\u2028\u2029]/gu, (character) => printable(character));
}

/** Gives a foreign text for an attribute in double quotes. */
export function toPromptAttribute(text: string): string {
  return toPromptLine(text).replaceAll('"', '&quot;');
}
