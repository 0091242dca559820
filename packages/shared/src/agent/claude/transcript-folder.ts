import { homedir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { createFolder } from '../../files/files.ts';
import { pathStartsWith } from '../../paths/paths.ts';
import { toRealPath } from '../../paths/real-path.ts';

/**
 * Creates the folder in which the SDK keeps a conversation that runs in this one. The SDK itself would let every user of the
 * computer read there what long commands have printed.
 */
export function ensurePrivateTranscripts(cwd: string): void {
  createFolder(
    join(
      getProjectsFolder(),
      toRealPath(cwd)
        .replaceAll(/[^a-zA-Z0-9]/g, '-')
        .slice(0, 200),
    ),
  );
}

/** Tells whether this real path is that of a tool's result which was too long for the model. The model is told where it lies. */
export function isKeptToolResult(realPath: string): boolean {
  const isKept = pathStartsWith(realPath, toRealPath(getProjectsFolder()));
  return isKept && basename(dirname(realPath)) === 'tool-results';
}

function getProjectsFolder(): string {
  return join(getSdkFolder(), 'projects');
}

/** Gives the folder in which the SDK keeps its files. */
export function getSdkFolder(): string {
  return process.env.CLAUDE_CONFIG_DIR || join(homedir(), '.claude');
}
