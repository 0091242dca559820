import { resolve } from 'node:path';

/** `\\?\C:\notes`, which Windows reads as it stands. */
const LITERAL = /^[\\/]{2}[?.][\\/](?=[a-z]:)/i;
/** `/c/notes`, and what leads there by a detour. */
const DRIVE = /^(?:\/proc\/.*?|\/cygdrive)?\/([a-z]):?(?:\/+|$)/i;

/**
 * Gives the path that an agent means in a folder. On Windows its commands run in the shell of Git, which has names of its own
 * for the drives, and its file tools know them too.
 */
export function resolveShellPath(folder: string, path: string): string {
  const isWindows = process.platform === 'win32';
  return resolve(folder, isWindows ? path.replace(LITERAL, '').replace(DRIVE, '$1:/') : path);
}
