import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readFileSync,
  realpathSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { dirname } from 'node:path';

/** Some editors put a byte-order mark before a text, which JSON does not know. */
export function stripBom(text: string): string {
  return text.startsWith('\uFEFF') ? text.slice(1) : text;
}

export function safeJsonParse(text: string): unknown {
  return JSON.parse(stripBom(text));
}

export function readJsonFileSync(path: string): unknown {
  return safeJsonParse(readFileSync(path, 'utf8'));
}

/** Replaces a file in one step: whoever reads it meanwhile sees the old content or the new one, never half of it. */
export function atomicWriteFileSync(path: string, data: string | Uint8Array): void {
  // A link to a file elsewhere stays a link, and what only its owner may read stays so.
  const exists = existsSync(path);
  const target = exists ? realpathSync(path) : path;
  const mode = exists ? statSync(target).mode : undefined;
  const temporaryPath = `${target}.tmp`;
  try {
    writeFileSync(temporaryPath, data, { mode });
    renameSync(temporaryPath, target);
  } catch (error) {
    rmSync(temporaryPath, { force: true });
    throw error;
  }
}

/**
 * Saves a record as JSON, with the folders above it. What the file held is not lost when it could not be used and a
 * loader went on with defaults: it is first copied to `<name>.invalid-<milliseconds>`.
 */
export function saveJsonFileSync(
  path: string,
  value: unknown,
  isUsable: (content: unknown) => boolean = () => true,
): void {
  mkdirSync(dirname(path), { recursive: true });
  if (existsSync(path) && !holdsUsableJson(path, isUsable)) {
    const copy = `${path}.invalid-${Date.now()}`;
    copyFileSync(path, copy);
    console.warn(`[files] ${path} could not be used and is replaced. What it held is kept in ${copy}`);
  }
  atomicWriteFileSync(path, JSON.stringify(value, null, 2));
}

function holdsUsableJson(path: string, isUsable: (content: unknown) => boolean): boolean {
  try {
    return isUsable(readJsonFileSync(path));
  } catch {
    return false;
  }
}
