import type { ApiOAuthProvider } from './api-oauth-provider.ts';

/** Where the APIs of the providers live, with the hosts below these. */
const HOSTS: Record<ApiOAuthProvider, readonly string[]> = {
  google: ['googleapis.com'],
  microsoft: [
    ...['graph.microsoft.com', 'graph.microsoft.us', 'dod-graph.microsoft.us'],
    ...['microsoftgraph.chinacloudapi.cn', 'outlook.office.com', 'outlook.office365.com', 'sharepoint.com'],
  ],
  slack: ['slack.com'],
  shopify: ['myshopify.com'],
  qbo: ['api.intuit.com'],
  xero: ['api.xero.com'],
};

/**
 * Whether an address belongs to the provider for whom it claims to speak. People give their sign-in to the provider, and a
 * source's settings may come from somebody who would like to have it.
 */
export function isProviderAddress(provider: ApiOAuthProvider, url: unknown): boolean {
  if (typeof url !== 'string' || !URL.canParse(url)) return false;
  const { protocol, hostname } = new URL(url);
  return (
    protocol === 'https:' &&
    HOSTS[provider].some((host) => hostname === host || hostname.endsWith(`.${host}`))
  );
}
