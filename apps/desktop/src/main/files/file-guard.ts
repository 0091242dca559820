import { realpath } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
import { isAbsolute, normalize, sep } from 'node:path';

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

/**
 * Gives the real path of a file that a window may have: one of the user's own or a temporary one. Paths come from texts
 * that anybody may have written.
 */
export async function validateFilePath(path: string): Promise<string> {
  const plain = normalize(path).replace(/^~/, () => homedir());
  if (!isAbsolute(plain)) throw new Error('Only absolute file paths are allowed');
  const folders = await Promise.all(
    [homedir(), tmpdir()].flatMap((folder) => [folder, realpath(folder).catch(() => folder)]),
  );
  const isAllowed = (file: string) =>
    folders.some((folder) => file === folder || file.startsWith(withSeparator(folder)));
  // Windows signs in to the computer that such a path names as soon as anybody looks there.
  const target =
    NETWORK_PATH.test(plain) && !isAllowed(plain) ? plain : await realpath(plain).catch(() => plain);
  if (!isAllowed(target)) throw new Error('Access denied: file path is outside allowed directories');
  const uniform = target.replaceAll('\\', '/');
  if (SENSITIVE_FILES.some((pattern) => pattern.test(uniform))) {
    throw new Error('Access denied: cannot read sensitive files');
  }
  return target;
}

function withSeparator(folder: string): string {
  const plain = normalize(folder);
  return plain.endsWith(sep) ? plain : plain + sep;
}
