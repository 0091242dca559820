import { appendFileSync, renameSync, statSync } from 'node:fs';
import { dirname } from 'node:path';
import { createFolder, PRIVATE_FILE } from '@zentrove/shared/files/files';

const SIZE_LIMIT = 5 * 1024 * 1024;

/** Takes line after line. When it is full it becomes "<name>.old", in the place of an earlier one, and begins anew. */
export class LogFile {
  readonly path: string;
  #size: number | undefined;

  constructor(path: string) {
    this.path = path;
  }

  /** Written at once, so that a host that breaks down leaves its last words. What cannot be written is left out. */
  append(line: string): void {
    const data = Buffer.from(`${line}\n`);
    try {
      this.#size ??= this.#open();
      if (this.#size > 0 && this.#size + data.length > SIZE_LIMIT) {
        renameSync(this.path, `${this.path}.old`);
        this.#size = 0;
      }
      appendFileSync(this.path, data, { mode: PRIVATE_FILE });
      this.#size += data.length;
    } catch {
      this.#size = undefined;
    }
  }

  /** Gives the size that the file has by now. */
  #open(): number {
    createFolder(dirname(this.path));
    return statSync(this.path, { throwIfNoEntry: false })?.size ?? 0;
  }
}
