import { closeSync, fsyncSync, openSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { debug } from '@zentrove/core/logging/debug';

// A file that is flushed is whole after a power cut, but only its folder knows its name. Not every drive can flush a folder,
// and the file is in its place all the same, so a failure here is none of the write. Windows never can.
const canFlush = process.platform !== 'win32';

/** Has the names in a folder outlive a power cut: those of new files, and those that files have changed. */
export function flushFolderSync(path: string): void {
  if (!canFlush) return;
  try {
    const folder = openSync(path, 'r');
    try {
      fsyncSync(folder);
    } finally {
      closeSync(folder);
    }
  } catch (error) {
    debug('[files] Cannot flush a folder:', path, error);
  }
}

/** As `flushFolderSync`, without holding up the host. */
export async function flushFolder(path: string): Promise<void> {
  if (!canFlush) return;
  try {
    const folder = await open(path, 'r');
    await folder.sync().finally(() => folder.close());
  } catch (error) {
    debug('[files] Cannot flush a folder:', path, error);
  }
}
