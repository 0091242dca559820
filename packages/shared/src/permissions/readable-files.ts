import { lstatSync, readdirSync, statSync } from 'node:fs';
import { readTextIfThere } from '../files/files.ts';
import { followsProgramLink } from './program-links.ts';

// What cannot be read counts as empty here.

export function listNames(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
}

/** Tells it as the system does, which may find a name in any letter case. A link is there wherever it leads. */
export function isThere(path: string): boolean {
  try {
    return lstatSync(path, { throwIfNoEntry: false }) !== undefined;
  } catch {
    return false;
  }
}

/** Nothing that people write is longer. Some programs read more than fits into a text here. */
const LONGEST = 2 ** 24;

/**
 * Gives nothing for a folder, nor for a pipe, which might never end. A text that no rule knows stands for what is too long, and for what
 * is another file for each program.
 */
export function readText(path: string): string {
  try {
    if (followsProgramLink(path)) return `\\ ${path}`;
    const { size, mtimeMs } = statSync(path);
    if (size > LONGEST) return `\\ ${size} ${mtimeMs}`;
    return readTextIfThere(path) ?? '';
  } catch {
    return '';
  }
}
