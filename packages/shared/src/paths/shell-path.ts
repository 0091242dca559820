import { resolve } from 'node:path';

/** `/c/notes`, and what leads there by a detour. */
const DRIVE = /^(?:\/proc\/.*?|\/cygdrive)?\/([a-z]):?(?:\/+|$)/i;

/**
 * Gives the path that an agent means in a folder. On Windows its commands run in the shell of Git, which has names of its own
 * for the drives, and its file tools know them too.
 */
export function resolveShellPath(folder: string, path: string): string {
  return resolve(folder, process.platform === 'win32' ? path.replace(DRIVE, '$1:/') : path);
}
