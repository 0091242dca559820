import { readTextIfThere, safeJsonParse, UnreadableFileError } from './files.ts';

/** What a JSON file says when it is asked for. Only what is missing or damaged may be replaced. */
export type JsonFile<Content> =
  | { state: 'usable'; content: Content }
  | { state: 'missing' }
  /** Without an error it is JSON, but of another kind. */
  | { state: 'damaged'; text: string; error?: unknown }
  | { state: 'unreadable'; error: UnreadableFileError };

export function readJsonFile<Content>(
  path: string,
  isUsable: (content: unknown) => content is Content,
): JsonFile<Content> {
  let text: string | undefined;
  try {
    text = readTextIfThere(path);
  } catch (error) {
    if (!(error instanceof UnreadableFileError)) throw error;
    return { state: 'unreadable', error };
  }
  if (text === undefined) return { state: 'missing' };
  try {
    const content = safeJsonParse(text);
    return isUsable(content) ? { state: 'usable', content } : { state: 'damaged', text };
  } catch (error) {
    return { state: 'damaged', text, error };
  }
}

/**
 * Gives what an edit starts from: the content, or the defaults when there is none. Throws when the file cannot be read just
 * now, since the edit would then write the defaults over what the user has.
 */
export function contentToEdit<Content>(file: JsonFile<Content>, getDefaults: () => Content): Content {
  if (file.state === 'unreadable') throw file.error;
  return file.state === 'usable' ? file.content : getDefaults();
}
