import type { ApiSourceConfig } from './source-config.ts';

// Which service of a provider an API belongs to, read from its address, so that the sign-in asks for the right scopes
// when the source's settings name no service.

/** Google's newer APIs have a host each. The others share one and begin their paths with a name. */
const GOOGLE_HOSTS = {
  'calendar.googleapis.com': 'calendar',
  'calendar-json.googleapis.com': 'calendar',
  'drive.googleapis.com': 'drive',
  'gmail.googleapis.com': 'gmail',
  'docs.googleapis.com': 'docs',
  'sheets.googleapis.com': 'sheets',
} as const;
const GOOGLE_PATHS = [
  [/^\/calendar\//, 'calendar'],
  [/^\/drive\//, 'drive'],
  [/^\/gmail\//, 'gmail'],
  [/^\/(v1\/documents|documents\/)/, 'docs'],
  [/^\/(v4\/spreadsheets|spreadsheets\/)/, 'sheets'],
] as const;

const MICROSOFT_PATHS = [
  [/\/me\/messages|\/me\/mailfolders|\/mail/, 'outlook'],
  [/\/me\/calendar|\/me\/events/, 'microsoft-calendar'],
  [/\/me\/drive|\/drives/, 'onedrive'],
  [/\/teams|\/chats/, 'teams'],
  [/\/sites/, 'sharepoint'],
] as const;

export function inferGoogleServiceFromUrl(url: string | undefined): ApiSourceConfig['googleService'] {
  const { host, path } = readAddress(url);
  if (isKeyOf(GOOGLE_HOSTS, host)) return GOOGLE_HOSTS[host];
  return /^(www\.)?googleapis\.com$/.test(host) ? findByPath(GOOGLE_PATHS, path) : undefined;
}

export function inferSlackServiceFromUrl(url: string | undefined): ApiSourceConfig['slackService'] {
  return ['slack.com', 'api.slack.com'].includes(readAddress(url).host) ? 'full' : undefined;
}

export function inferMicrosoftServiceFromUrl(url: string | undefined): ApiSourceConfig['microsoftService'] {
  const { host, path } = readAddress(url);
  if (host === 'outlook.office.com' || host === 'outlook.office365.com') return 'outlook';
  return host === 'graph.microsoft.com' ? findByPath(MICROSOFT_PATHS, path) : undefined;
}

export function inferQboServiceFromUrl(url: string | undefined): ApiSourceConfig['qboService'] {
  const { host, path } = readAddress(url);
  return host === 'quickbooks.api.intuit.com' && path.includes('/v3/company/') ? 'accounting' : undefined;
}

export function inferXeroServiceFromUrl(url: string | undefined): ApiSourceConfig['xeroService'] {
  const { host, path } = readAddress(url);
  return host === 'api.xero.com' && path.startsWith('/api.xro/2.0/') ? 'accounting' : undefined;
}

function readAddress(url: string | undefined): { host: string; path: string } {
  if (!url || !URL.canParse(url)) return { host: '', path: '' };
  const { hostname, pathname } = new URL(url);
  return { host: hostname.toLowerCase(), path: pathname.toLowerCase() };
}

function findByPath<Service>(
  services: readonly (readonly [RegExp, Service])[],
  path: string,
): Service | undefined {
  return services.find(([pattern]) => pattern.test(path))?.[1];
}

function isKeyOf<Table extends object>(table: Table, key: PropertyKey): key is keyof Table {
  return Object.hasOwn(table, key);
}
