import { readdirSync } from 'node:fs';
import { readTextIfThere } from '../files/files.ts';

// What cannot be read counts as empty here.

export function listNames(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
}

/** Gives nothing for a folder, nor for a pipe, which might never end. */
export function readText(path: string): string {
  try {
    return readTextIfThere(path) ?? '';
  } catch {
    return '';
  }
}
