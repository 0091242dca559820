import { execFile } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { mkdir, readdir, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';

type Run = (command: string, values: string[]) => Promise<{ stdout: string }>;

/**
 * Unpacks a new version of a macOS app and puts it in the place of the old one, if both are signed by the same maker. The
 * old one stays until the new one is there.
 */
export async function replaceBundle(
  bundle: string,
  archive: string,
  run: Run = promisify(execFile),
): Promise<void> {
  // Beside the app, so that a single rename moves it.
  const folder = join(dirname(bundle), `.zentrove-update-${randomUUID()}`);
  const old = `${folder}-old`;
  try {
    await mkdir(folder);
    await run('/usr/bin/ditto', ['-x', '-k', archive, folder]);
    const name = (await readdir(folder)).find((entry) => entry.endsWith('.app'));
    if (!name) throw new Error('The update holds no app.');
    const update = join(folder, name);
    await requireSameMaker(bundle, update, run);
    await rename(bundle, old);
    await rename(update, bundle).catch(async (error: unknown) => {
      await rename(old, bundle);
      throw error;
    });
    await rm(old, { recursive: true, force: true });
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

async function requireSameMaker(bundle: string, update: string, run: Run): Promise<void> {
  const { stdout } = await run('/usr/bin/codesign', ['--display', '--requirements', '-', bundle]);
  const requirement = /^designated => (.+)$/m.exec(stdout)?.[1];
  if (!requirement) throw new Error('The app has no signature that an update could be compared with.');
  await run('/usr/bin/codesign', ['--verify', '--deep', '--strict', '-R', `=${requirement}`, update]);
}
