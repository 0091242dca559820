import { getManifestName, readManifest, type ReleaseFile } from '@zentrove/core/updates/update-manifest';
import { fetchWithTimeout } from '@zentrove/shared/http/request';
import { gt, prerelease, valid } from 'semver';

/** A release that may be installed here. */
export interface Release extends ReleaseFile {
  version: string;
  isNewer: boolean;
}

/** Where this app gets its updates. The build of a release fixes the address; without one the app does not update itself. */
export function getFeedAddress(): string | undefined {
  return process.env.ZENTROVE_OTA_STABLE_BASE_URL || undefined;
}

/** Asks the feed for the latest release. */
export async function findLatestRelease(feed: string, currentVersion: string): Promise<Release> {
  const folder = new URL(feed.endsWith('/') ? feed : `${feed}/`);
  requirePrivate(folder);
  // The manifest vouches for the files, and only its place vouches for the manifest. So nobody may lead elsewhere.
  const response = await fetchWithTimeout(new URL(getManifestName(process), folder), {
    redirect: 'error',
    headers: { 'Cache-Control': 'no-cache' },
  });
  if (!response.ok) throw new Error(`The update feed cannot be read (${response.status}).`);
  const { version: name, file } = readManifest(await response.text(), process);
  const version = valid(name);
  if (!version) throw new Error(`The update feed names a version "${name}", which is none.`);
  const url = new URL(file.url, folder);
  requirePrivate(url);
  const isNewer = gt(version, currentVersion) && prerelease(version) === null;
  return { ...file, url: url.href, version, isNewer };
}

/** On the way from anywhere else somebody could replace what becomes a program here. */
function requirePrivate({ protocol, hostname }: URL): void {
  const isHere = ['localhost', '127.0.0.1', '[::1]'].includes(hostname);
  if (protocol === 'https:' || (protocol === 'http:' && isHere)) return;
  throw new Error('The update feed must have an address that begins with "https:".');
}
