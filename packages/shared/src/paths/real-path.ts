import { realpathSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';

/**
 * Gives the one path that a file has on disk, or will have, whatever links and letter case lead to it. An agent works
 * with such paths, while a workspace may be registered by a link.
 */
export function toRealPath(path: string): string {
  try {
    return realpathSync.native(path);
  } catch {
    const folder = dirname(path);
    return folder === path ? path : join(toRealPath(folder), basename(path));
  }
}

/**
 * As `toRealPath`, for paths in texts that anybody may have written. One that names another computer stays as it is: Windows signs
 * in there as soon as anybody looks.
 */
export function toLocalRealPath(path: string): string {
  return path.startsWith('\\\\') ? path : toRealPath(path);
}
