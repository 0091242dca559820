// @ts-check
import { spawnSync } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { renameSync, rmSync, writeFileSync } from 'node:fs';
import { parseEnv } from 'node:util';

/** Where the password manager `pass` keeps the settings of a release, one a line. */
const ENTRY = 'zentrove/release';

/**
 * Writes the settings that the password manager keeps into a file. What is there already stays when that fails.
 * @param {string} file
 */
export function syncSecrets(file) {
  if (process.env.CI) return console.log('CI is set: the secret sync is skipped');
  if (spawnSync('pass', ['version']).status !== 0) return;
  const { status, stdout } = spawnSync('pass', ['show', ENTRY], {
    encoding: 'utf8',
    stdio: ['inherit', 'pipe', 'inherit'],
  });
  if (status !== 0 || Object.keys(parseEnv(stdout)).length === 0) {
    return console.log(`Warning: pass gave no settings from "${ENTRY}". Those in .env are used as they are`);
  }
  const temporaryPath = `${file}.${randomUUID()}`;
  try {
    writeFileSync(temporaryPath, stdout, { mode: 0o600, flag: 'wx' });
    renameSync(temporaryPath, file);
  } catch (error) {
    rmSync(temporaryPath, { force: true });
    console.log(`Warning: .env could not be written: ${error instanceof Error ? error.message : error}`);
  }
}
