import { resolve } from 'node:path';
import type { System } from '@zentrove/desktop-shell';
import type { SYSTEM_CHANNELS } from '#contract/channels/system';
import { validateFilePath } from '../files/file-guard.ts';
import { isProgram } from '../files/programs.ts';
import { readDataUrl, readWholeFile } from '../files/read-file.ts';
import { ipcLog } from '../logger.ts';
import type { HandlersOf } from './handlers-of.ts';

const SCHEMES_FOR_THE_SYSTEM = ['http:', 'https:', 'mailto:', 'vorladocs:'];

export function createSystemHandlers(system: System): HandlersOf<typeof SYSTEM_CHANNELS> {
  return {
    READ_FILE: (_sender, path) =>
      tell('readFile', 'Failed to read file', async () =>
        (await readWholeFile(await validateFilePath(path))).toString('utf8'),
      ),
    READ_FILE_DATA_URL: (_sender, path) =>
      tell('readFileDataUrl', 'Failed to read file as data URL', async () =>
        readDataUrl(await validateFilePath(path)),
      ),
    READ_FILE_BINARY: (_sender, path) =>
      tell('readFileBinary', 'Failed to read file as binary', async () =>
        readWholeFile(await validateFilePath(path)),
      ),
    OPEN_FILE: (_sender, path) =>
      tell('openFile', 'Failed to open file', async () => {
        const file = await validateFilePath(resolve(path));
        // A stranger's message may call a program a picture. Whoever wants to run it finds it in its folder.
        await ((await isProgram(file)) ? system.showInFolder(file) : system.openPath(file));
      }),
    SHOW_IN_FOLDER: (_sender, path) =>
      tell('showInFolder', 'Failed to show in folder', async () =>
        system.showInFolder(await validateFilePath(resolve(path))),
      ),
    OPEN_URL: (_sender, url) =>
      tell('openUrl', 'Failed to open URL', async () => {
        if (!SCHEMES_FOR_THE_SYSTEM.includes(new URL(url).protocol)) {
          throw new Error('Only http, https, mailto, vorladocs URLs are allowed');
        }
        await system.openUrl(url);
      }),
  };
}

/** Runs an operation, and says of a failure what it was that failed. */
async function tell<Result>(operation: string, failure: string, run: () => Promise<Result>): Promise<Result> {
  try {
    return await run();
  } catch (error) {
    const reason = error instanceof Error ? error.message : 'Unknown error';
    ipcLog.error(`${operation} error:`, reason);
    throw new Error(`${failure}: ${reason}`, { cause: error });
  }
}
