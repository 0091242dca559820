import { isUtf8 } from 'node:buffer';
import { readFileIfThere } from '../../files/files.ts';

/** UTF-16, as Windows writes it. The file tools keep that. */
const WIDE_MARK = '\xFF\xFE';

/**
 * Says why a file may not be written in which letters would be lost. The SDK takes all others for UTF-8 and writes the whole file anew:
 * each "ü" that an older program has written would be gone, however far it stands from the change.
 */
export function refuseLostLetters(toolName: string, input: Record<string, unknown>): string | undefined {
  const { file_path: path, content } = input;
  const isLossy =
    toolName === 'Write' ? String(content).includes('\uFFFD') : /^(?:Multi)?Edit$/.test(toolName);
  const bytes = isLossy && typeof path === 'string' ? readQuietly(path) : undefined;
  if (!bytes || isUtf8(bytes) || bytes.toString('latin1', 0, 2) === WIDE_MARK) return undefined;
  return `${toolName} would destroy letters in this file, which is not in UTF-8. Change it with a command that keeps its encoding, such as "LC_ALL=C sed -i", or a script that opens it as "latin-1".`;
}

/** What cannot be read, the tool itself complains about. */
function readQuietly(path: string): Buffer | undefined {
  try {
    return readFileIfThere(path);
  } catch {
    return undefined;
  }
}
