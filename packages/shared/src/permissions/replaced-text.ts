import { existsSync, statSync } from 'node:fs';
import { decodeText } from '../files/decode-text.ts';
import { readFileIfThere } from '../files/files.ts';

type ToolInput = Record<string, unknown>;

/** In bytes. A question does not show all of a longer text. */
const LARGEST_SHOWN = 500_000;
/** A detail of its own, not the old text of a change: the new text could begin with the same words, which would seem to stay. */
const NOT_SHOWN = { 'Current content': 'It will be replaced. It is not shown here.' };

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
  if (!existsSync(path)) return input;
  const text = isPrivate ? undefined : readShown(path);
  return text === undefined ? { ...NOT_SHOWN, ...input } : { old_string: text, new_string: content, ...rest };
}

/** Returns undefined for a file that is large, unreadable or no text. */
function readShown(path: string): string | undefined {
  try {
    const bytes = statSync(path).size > LARGEST_SHOWN ? undefined : readFileIfThere(path);
    return bytes && decodeText(bytes);
  } catch {
    return undefined;
  }
}
