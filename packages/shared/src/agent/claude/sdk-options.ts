import type { Options } from '@anthropic-ai/claude-agent-sdk';

let entryScript: string | undefined;

/** Names the script that the SDK's child processes run; without it the SDK takes the one that it brings along. */
export function setPathToClaudeCodeExecutable(path: string): void {
  entryScript = path;
}

/** Gives what every run of the SDK has in common. The child process gets the whole environment of the host. */
export function getDefaultOptions(): Options {
  return {
    ...(entryScript && { pathToClaudeCodeExecutable: entryScript }),
    env: {
      // Ten tries, as the SDK makes on its own, leave the user without a word for three minutes.
      CLAUDE_CODE_MAX_RETRIES: '5',
      ...process.env,
    },
  };
}
