import { realpath } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
import { isAbsolute, normalize, sep } from 'node:path';
import { getWorkspaces } from '@zentrove/shared/settings/workspaces';
import { listChosenFolders } from './chosen-folders.ts';

/** Keys and passwords, which no window needs to see. "/" stands for the separator of any system. */
const SENSITIVE_FILES = [
  /\.ssh\//,
  /\.gnupg\//,
  /\.aws\/credentials/,
  /\.env$/,
  /\.env\./,
  /credentials\.(?:json|enc)/,
  /secrets?\./i,
  /\.pem$/,
  /\.key$/,
];

const NETWORK_PATH = /^\\\\/;

/** What the user has chosen in a dialog since the app started. */
const chosenPaths = new Set<string>();

/** Lets windows have files and folders that the user has chosen, wherever they lie. */
export function allowChosenPaths(paths: readonly string[]): void {
  for (const path of paths) chosenPaths.add(normalize(path));
}

/**
 * Gives the real path of a file that a window may have: one of the user's own, of a workspace or a temporary one, or what
 * the user has chosen. Paths come from texts that anybody may have written.
 */
export async function validateFilePath(path: string): Promise<string> {
  const plain = normalize(path).replace(/^~/, () => homedir());
  if (!isAbsolute(plain)) throw new Error('Only absolute file paths are allowed');
  // Windows signs in to the computer that such a path names as soon as anybody looks there.
  const mayLook = !NETWORK_PATH.test(plain) || (await isAllowed(plain));
  const target = mayLook ? await realpath(plain).catch(() => plain) : plain;
  if (!mayLook || !(await isAllowed(target))) {
    throw new Error('Access denied: file path is outside allowed directories');
  }
  const uniform = target.replaceAll('\\', '/');
  if (SENSITIVE_FILES.some((pattern) => pattern.test(uniform))) {
    throw new Error('Access denied: cannot read sensitive files');
  }
  return target;
}

/** As `validateFilePath`, for a folder of which only names are read: any on this computer will do. */
export async function validateFolderPath(folder: string): Promise<string> {
  return /^[\\/]{2}/.test(folder) ? validateFilePath(folder) : folder;
}

/** Most files lie in the home folder, so that nothing has to be looked up: a workspace may be on a drive that is away. */
async function isAllowed(file: string): Promise<boolean> {
  const own = [homedir(), tmpdir()];
  if (own.some((folder) => liesIn(file, folder))) return true;
  const workspaces = getWorkspaces().map(({ rootPath }) => rootPath);
  const folders = [...own, ...workspaces, ...chosenPaths, ...listChosenFolders()];
  if (folders.some((folder) => liesIn(file, folder))) return true;
  const realFolders = await Promise.all(folders.map((folder) => realpath(folder).catch(() => folder)));
  return realFolders.some((folder) => liesIn(file, folder));
}

function liesIn(file: string, folder: string): boolean {
  const plain = normalize(folder);
  return file === plain || file.startsWith(plain.endsWith(sep) ? plain : plain + sep);
}
