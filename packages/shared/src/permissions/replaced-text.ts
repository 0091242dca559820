import { statSync } from 'node:fs';
import { decodeText } from '../files/decode-text.ts';
import { readFileIfThere } from '../files/files.ts';

type ToolInput = Record<string, unknown>;

/** In bytes. A question does not show all of a longer text. */
const LARGEST_SHOWN = 500_000;
const NOT_SHOWN = '[The current content is not shown]';

/**
 * Describes a Write over an existing file as an Edit of its whole text, so that the user sees what changes before allowing it.
 * @param isPrivate leaves out the current text, which may contain secrets
 */
export function showAsEdit(toolName: string, input: ToolInput, isPrivate: boolean): ToolInput {
  const { content, ...rest } = input;
  const { file_path: path } = rest;
  if (toolName !== 'Write' || typeof path !== 'string') return input;
  // On Windows, even looking for a file on another computer would sign in there.
  if (isPrivate && path.startsWith('\\\\')) return input;
  const text = readReplaced(path, isPrivate);
  return text === undefined ? input : { old_string: text, new_string: content, ...rest };
}

/** Returns undefined for a new file. */
function readReplaced(path: string, isPrivate: boolean): string | undefined {
  try {
    const stats = statSync(path, { throwIfNoEntry: false });
    if (!stats) return undefined;
    const bytes = isPrivate || stats.size > LARGEST_SHOWN ? undefined : readFileIfThere(path);
    return (bytes && decodeText(bytes)) ?? NOT_SHOWN;
  } catch {
    return NOT_SHOWN;
  }
}
