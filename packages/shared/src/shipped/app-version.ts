import packageJson from '../../package.json' with { type: 'json' };

export const APP_VERSION = packageJson.version;

export function getAppVersion(): string {
  return APP_VERSION;
}
