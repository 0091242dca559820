// @ts-check
import { existsSync, readFileSync } from 'node:fs';
import { parseEnv } from 'node:util';

// What whoever makes a release decides, by variables of the environment.

/** What signs in to Apple's service. Together these switch notarization on. */
const NOTARY_ACCOUNT = ['APPLE_ID', 'APPLE_TEAM_ID', 'APPLE_APP_SPECIFIC_PASSWORD'];
/** What nothing needs to know but what signs. */
export const KEYS = ['CSC_LINK', 'CSC_KEY_PASSWORD', ...NOTARY_ACCOUNT];

/** @typedef {Record<string, string | undefined>} Settings */

const ALL_SETTINGS = `Settings, from the environment or from .env in the project's folder:

  ZENTROVE_OTA_STABLE_BASE_URL        where the app asks for updates; without it there are none
  ZENTROVE_ENFORCE_DICTATION_GATEWAY  "1": ZENTROVE_DICTATION_GATEWAY_BASE_URL must be set
  NODE_OPTIONS                        how Node runs the build (default: --max-old-space-size=8192)
  ...                                 the services of docs/services.md`;

const MAC_SETTINGS = `
  ZENTROVE_ENFORCE_MAC_TRUST          "1": the app must be signed and notarized
  ZENTROVE_FORCE_SKIP_NOTARIZATION    "1": it is not notarized
  ZENTROVE_NOTARY_MAX_IN_PROGRESS     with as many submissions in progress a new one waits (default: 2)
  CSC_LINK, CSC_KEY_PASSWORD          the Developer ID certificate, as a .p12 file or its base64 text
  APPLE_SIGNING_IDENTITY              the name of the certificate, when there are several
  CSC_IDENTITY_AUTO_DISCOVERY         "false": no certificate of the keychain is used (default: true)
  APPLE_ID, APPLE_TEAM_ID, APPLE_APP_SPECIFIC_PASSWORD
                                      the account for notarization; together they switch it on
  CI                                  when set, .env is not written from the password manager`;

/** @param {string} platform */
export function describeSettings(platform) {
  return platform === 'darwin' ? ALL_SETTINGS + MAC_SETTINGS : ALL_SETTINGS;
}

/**
 * Gives the settings of the environment, and those of a file where it leaves one open. A blank one counts as unset.
 * @param {NodeJS.ProcessEnv} environment
 * @param {string} file
 * @returns {Settings}
 */
export function readSettings(environment, file) {
  // Read as it stands there: to a shell, "$(…)" in a value would be a command.
  const kept = existsSync(file) ? parseEnv(readFileSync(file, 'utf8')) : {};
  const given = [kept, environment].flatMap((values) =>
    Object.entries(values).filter(([, value]) => value?.trim()),
  );
  return Object.fromEntries(given);
}

/**
 * Gives the environment for tools that need not know the keys of a release.
 * @param {Settings} settings
 */
export function withoutKeys(settings) {
  return Object.fromEntries(Object.entries(settings).filter(([name]) => !KEYS.includes(name)));
}

/**
 * Throws when the settings ask for what they do not allow. Nothing has been touched by then.
 * @param {string} platform
 * @param {Settings} settings
 */
export function checkSettings(platform, settings) {
  if (settings.ZENTROVE_ENFORCE_DICTATION_GATEWAY === '1' && !settings.ZENTROVE_DICTATION_GATEWAY_BASE_URL) {
    throw new Error(
      'ZENTROVE_DICTATION_GATEWAY_BASE_URL is required when ZENTROVE_ENFORCE_DICTATION_GATEWAY=1',
    );
  }
  const { ZENTROVE_OTA_STABLE_BASE_URL: feed, ZENTROVE_NOTARY_MAX_IN_PROGRESS: limit = '2' } = settings;
  // The app refuses any other, and then no update can mend that.
  if (feed && !/^(https:|http:\/\/(localhost|127\.0\.0\.1)[:/])/.test(feed.trim())) {
    throw new Error('ZENTROVE_OTA_STABLE_BASE_URL must begin with "https:"');
  }
  if (!/^[1-9]\d*$/.test(limit)) throw new Error('ZENTROVE_NOTARY_MAX_IN_PROGRESS must be a whole number');
  if (platform !== 'darwin' || settings.ZENTROVE_ENFORCE_MAC_TRUST !== '1') return;
  console.log('Enforcing Developer ID signing and notarization for macOS release build');
  const missing = KEYS.find((name) => !settings[name]);
  if (missing) throw new Error(`Required environment variable '${missing}' is not set`);
  if (settings.ZENTROVE_FORCE_SKIP_NOTARIZATION === '1') {
    throw new Error(
      'ZENTROVE_ENFORCE_MAC_TRUST=1 cannot be combined with ZENTROVE_FORCE_SKIP_NOTARIZATION=1',
    );
  }
}

/** @param {Settings} settings */
export function isNotarizationWanted(settings) {
  return NOTARY_ACCOUNT.every((name) => settings[name]) && settings.ZENTROVE_FORCE_SKIP_NOTARIZATION !== '1';
}
