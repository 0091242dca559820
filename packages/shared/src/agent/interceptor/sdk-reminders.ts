import { listRecords } from '@zentrove/core/json/is-record';

/**
 * The SDK tells of all skills in a reminder beside the user's words, and again when there are others. A sub-agent
 * finds it at the end of a tool's result.
 */
const SKILL_LIST =
  /(?<=<system-reminder>\n)The following skills are available for use with the Skill tool:\n\n([^]*?)(?=\n<\/system-reminder>)/g;
/** What the user has comes from a plugin, which is named before the skill. */
const SKILL_OF_PLUGIN = /^- [^\s:]+:[^\s:]/;
/** The result of the call has said why. This sounds as if something failed that the user has set up. */
const REPEATED_REFUSAL =
  /(?<=<system-reminder>\n)PreToolUse:\w+ hook blocking error from command: [^]*?(?=\n<\/system-reminder>)/g;
const DEFERRED_TOOLS =
  /(?<=<system-reminder>\n)The following deferred tools are now available via ToolSearch\.[^]*?(?=\n<\/system-reminder>)/g;

/**
 * Corrects what the SDK reminds the model of. Its own skills are for other programs, and fail here when they are called. And a model
 * that takes over may have no search for tools, but all of them.
 */
export function correctSdkReminders({ messages, tools }: Record<string, unknown>): void {
  const searchesTools = listRecords(tools).some(({ name }) => name === 'ToolSearch');
  const correct = (text: string) => {
    const corrected = text
      .replaceAll(SKILL_LIST, listOwnSkills)
      .replaceAll(REPEATED_REFUSAL, 'The call has not run.');
    if (searchesTools) return corrected;
    return corrected.replaceAll(DEFERRED_TOOLS, 'You can call all of your tools directly.');
  };
  for (const { role, content } of listRecords(messages)) {
    if (role !== 'user') continue;
    for (const block of listRecords(content)) {
      for (const field of ['text', 'content']) {
        const text = block[field];
        if (typeof text === 'string') block[field] = correct(text);
      }
    }
  }
}

function listOwnSkills(reminder: string, list: string): string {
  const skills = list.split(/\n(?=- )/);
  const kept = skills.filter((skill) => SKILL_OF_PLUGIN.test(skill));
  if (kept.length === 0) return 'No skills are available for use with the Skill tool.';
  return reminder.slice(0, -list.length) + kept.join('\n');
}
