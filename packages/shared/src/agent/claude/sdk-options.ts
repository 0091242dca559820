import type { Options } from '@anthropic-ai/claude-agent-sdk';
import { CREDENTIAL_FILE } from '../core/file-access.ts';
import { getAgentEnvironment } from './agent-environment.ts';
import { REPOSITORY_GUARD } from './repository-guard.ts';

let entryScript: string | undefined;

/** Names the script that the SDK's child processes run; without it the SDK takes the one that it brings along. */
export function setPathToClaudeCodeExecutable(path: string): void {
  entryScript = path;
}

/**
 * Gives what every run of the SDK has in common. The folder in which it runs may come from a stranger, so nothing is run
 * that lies there, and nothing in it counts as a setting.
 */
export function getDefaultOptions(temporaryFolder: string): Options {
  return {
    ...(entryScript && { pathToClaudeCodeExecutable: entryScript }),
    executableArgs: REPOSITORY_GUARD,
    settingSources: [],
    settings: {
      // Those that skills bring along. The hooks that we pass as functions still run.
      disableAllHooks: true,
      disableSkillShellExecution: true,
      // They come with the output of `git status`, which runs programs that the repository names.
      includeGitInstructions: false,
      // Rules lie beside the files that they are about, and would be told, with whatever their links lead to.
      claudeMdExcludes: ['**'],
      // Searches pass over what is denied here.
      permissions: { deny: [`Read(${CREDENTIAL_FILE}*)`] },
    },
    env: {
      // Ten tries, as the SDK makes on its own, leave the user without a word for three minutes.
      CLAUDE_CODE_MAX_RETRIES: '5',
      ...getAgentEnvironment(),
      // It would run the tasks that lie in the folder.
      CLAUDE_CODE_DISABLE_CRON: '1',
      CLAUDE_CODE_TMPDIR: temporaryFolder,
      TMPDIR: temporaryFolder,
      TEMP: temporaryFolder,
      TMP: temporaryFolder,
    },
  };
}
