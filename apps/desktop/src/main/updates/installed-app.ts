import { execFile } from 'node:child_process';
import { constants, createReadStream, existsSync } from 'node:fs';
import { access, chmod, link, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { writeFlushed } from '@zentrove/shared/files/new-file';
import { sweepTemporaryFiles, temporaryPathFor } from '@zentrove/shared/files/temporary-files';
import { pathStartsWith } from '@zentrove/shared/paths/paths';
import { replaceBundle } from './mac-bundle.ts';

/** The copy of the app that runs, in the form that its system installs. On Windows `path` is the program that starts it. */
export interface InstalledApp {
  kind: 'appImage' | 'bundle' | 'program';
  path: string;
}

/** Gives nothing for an app that runs from its source code. */
export function findInstalledApp(appFolder: string): InstalledApp | undefined {
  if (process.platform === 'win32') {
    const path = join(dirname(appFolder), 'Zentrove.exe');
    return existsSync(path) ? { kind: 'program', path } : undefined;
  }
  if (process.platform === 'darwin') {
    const bundle = /^.*?\.app(?=\/Contents\/)/.exec(appFolder)?.[0];
    return bundle === undefined ? undefined : { kind: 'bundle', path: bundle };
  }
  // Every program that an AppImage starts has these variables too. Another app's file must never be replaced.
  const { APPIMAGE: path, APPDIR: folder } = process.env;
  return path && folder && pathStartsWith(appFolder, folder) ? { kind: 'appImage', path } : undefined;
}

/** Throws, in words for the user, when an update could not take the place of the app. */
export async function requireReplaceable(app: InstalledApp): Promise<void> {
  if (app.kind === 'program') return;
  // macOS runs what lies among the downloads from a place that cannot be written.
  const isElsewhere = app.kind === 'bundle' && app.path.includes('/AppTranslocation/');
  const folder = dirname(app.path);
  const isWritable = await access(folder, constants.W_OK).then(
    () => true,
    () => false,
  );
  if (isElsewhere || (app.kind === 'bundle' && !isWritable))
    throw new Error('The app is on a read-only volume.');
  if (!isWritable) {
    throw new Error(
      `There is a newer version, and you may not write to "${folder}". Whoever looks after this computer can install it.`,
    );
  }
}

/**
 * Has the new version do what it would otherwise do at its first start, which the user would have to wait for. Throws when it
 * could not do so then, for example on a full disk.
 */
export async function prepareFirstStart(app: InstalledApp, update: string): Promise<void> {
  if (app.kind !== 'appImage') return;
  await promisify(execFile)('/bin/sh', [update, UNPACK]).catch((cause: Error & { stderr?: string }) => {
    // What tools say about each single file comes before the reason.
    const reason = cause.stderr?.trim().split('\n').at(-1);
    throw new Error(reason || 'The new version cannot start on this computer.', { cause });
  });
}

/** Puts an update in the place of the app, where that can be done while the app still runs. */
export async function replaceApp(app: InstalledApp, update: string): Promise<void> {
  if (app.kind === 'bundle') await replaceBundle(app.path, update);
  if (app.kind !== 'appImage') return;
  // An app that was killed here has left a file of this size.
  sweepTemporaryFiles(dirname(app.path));
  const temporaryPath = temporaryPathFor(app.path);
  try {
    // On the same disk a second name needs no room, which the user could no longer be asked for.
    await link(update, temporaryPath).catch(() => writeFlushed(temporaryPath, createReadStream(update)));
    await chmod(temporaryPath, 0o755);
    await rename(temporaryPath, app.path);
  } catch (error) {
    await rm(temporaryPath, { force: true });
    throw error;
  }
}

/** An AppImage of ours does not start then, and only gets ready for it. */
const UNPACK = '--unpack';

/** Gives the command that begins when the app has ended, if there is any. */
export function getLastCommand(app: InstalledApp, update: string, starts: boolean): string[] | undefined {
  // The installer is silent unless the user waits for it, and then starts the app again.
  if (app.kind === 'program') return [update, '--updated', starts ? '--force-run' : '/S'];
  if (app.kind === 'appImage') return starts ? [app.path] : [app.path, UNPACK];
  return starts ? ['/usr/bin/open', '-n', app.path] : undefined;
}
