import { randomUUID } from 'node:crypto';
import { constants } from 'node:fs';
import { access, chmod, copyFile, rename, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { pathStartsWith } from '@zentrove/shared/paths/paths';
import { replaceBundle } from './mac-bundle.ts';

/** The copy of the app that runs, in the form that its system installs. */
export type InstalledApp =
  | { kind: 'appImage'; path: string }
  | { kind: 'bundle'; path: string }
  /** On Windows the installer of an update knows where the app lies. */
  | { kind: 'program' };

/** Gives nothing for an app that runs from its source code. */
export function findInstalledApp(appFolder: string): InstalledApp | undefined {
  if (process.platform === 'win32') return { kind: 'program' };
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
  if (!isWritable) throw new Error(`Zentrove cannot be replaced, since "${folder}" may not be written to.`);
}

/** Puts an update in the place of the app, where that can be done while the app still runs. */
export async function replaceApp(app: InstalledApp, update: string): Promise<void> {
  if (app.kind === 'bundle') await replaceBundle(app.path, update);
  if (app.kind !== 'appImage') return;
  const temporaryPath = `${app.path}.${randomUUID()}.tmp`;
  try {
    await copyFile(update, temporaryPath, constants.COPYFILE_EXCL);
    await chmod(temporaryPath, 0o755);
    await rename(temporaryPath, app.path);
  } catch (error) {
    await rm(temporaryPath, { force: true });
    throw error;
  }
}

/** Gives the command that begins when the app has ended, if there is any. */
export function getLastCommand(app: InstalledApp, update: string, starts: boolean): string[] | undefined {
  // The installer is silent unless the user waits for it, and then starts the app again.
  if (app.kind === 'program') return [update, '--updated', starts ? '--force-run' : '/S'];
  if (!starts) return undefined;
  return app.kind === 'bundle' ? ['/usr/bin/open', '-n', app.path] : [app.path];
}
