import { homedir } from 'node:os';
import { join } from 'node:path';

/** The folder of the user's settings. Read anew at each call: `ZENTROVE_CONFIG_DIR` moves it. */
export function getConfigDir(): string {
  return process.env.ZENTROVE_CONFIG_DIR || join(homedir(), '.zentrove');
}
