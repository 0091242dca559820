import { toPromptLine } from '@zentrove/core/text/prompt-text';

// What goes in front of a message because it may change from one to the next.

const dateFormat: Intl.DateTimeFormatOptions = {
  weekday: 'long',
  year: 'numeric',
  month: 'long',
  day: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
  timeZoneName: 'short',
};

export function getDateTimeContext(): string {
  const now = new Date().toLocaleString('en-US', dateFormat);
  return `**USER'S DATE AND TIME: ${now}** - ALWAYS use this as the authoritative current date/time. Ignore any other date information.`;
}

/** Tells where the agent works, or gives "" when it works nowhere in particular. */
export function getWorkingDirectoryContext(
  workingDirectory?: string,
  isSessionRoot = false,
  bashCwd?: string,
): string {
  if (!workingDirectory) return '';
  const explanation = explainWorkingDirectory(workingDirectory, isSessionRoot, bashCwd);
  return `<working_directory>${toPromptLine(workingDirectory)}</working_directory>

<working_directory_context>${explanation}</working_directory_context>`;
}

function explainWorkingDirectory(
  workingDirectory: string,
  isSessionRoot: boolean,
  bashCwd: string | undefined,
): string {
  if (isSessionRoot) {
    return `
This is the session's root folder (default). It contains session files (conversation history, plans, attachments) - not a code repository.
You can access any files the user attaches here. If the user wants to work with a code project, they can set a working directory via the UI or provide files directly.
`;
  }
  const choice = 'The user explicitly selected this as the working directory for this session.';
  if (!bashCwd || bashCwd === workingDirectory) return choice;
  return `${choice}

Note: The bash shell runs from a different directory (${toPromptLine(bashCwd)}) because the working directory was changed mid-session. Use absolute paths when running bash commands to ensure they target the correct location.`;
}
