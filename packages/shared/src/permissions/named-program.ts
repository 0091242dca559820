import { readText } from './readable-files.ts';

/** Something that a folder makes a command run or print, with its current content. */
export interface NamedProgram {
  /** The file or the setting that names it. */
  place: string;
  content: string;
  /** Describes it to the user. */
  text: string;
}

export function toProgram(path: string, content = readText(path)): NamedProgram {
  return { place: path, content, text: path };
}
