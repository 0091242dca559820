import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { validateFilePath } from '../files/file-guard.ts';

const TIME_LIMIT_MS = 5000;
const NETWORK_PATH = /^[\\/]{2}/;

/** Gives the branch that is checked out in a folder, or null for a folder without any. */
export async function getGitBranch(folder: string): Promise<string | null> {
  try {
    // Windows signs in to the computer that such a path names as soon as anybody looks there.
    const target = NETWORK_PATH.test(folder) ? await validateFilePath(folder) : folder;
    // Not started in the folder: Windows would run a "git.exe" that lies there.
    const values = ['-C', target, 'rev-parse', '--abbrev-ref', 'HEAD'];
    const { stdout } = await promisify(execFile)('git', values, {
      timeout: TIME_LIMIT_MS,
      windowsHide: true,
    });
    return stdout.trim() || null;
  } catch {
    return null;
  }
}
