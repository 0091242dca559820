/** The providers whose APIs are signed in to in the browser. Their client secrets stay with the sign-in proxy. */
export const API_OAUTH_PROVIDERS = ['google', 'microsoft', 'slack', 'shopify', 'qbo', 'xero'] as const;

export type ApiOAuthProvider = (typeof API_OAUTH_PROVIDERS)[number];

export function isApiOAuthProvider(provider: string): provider is ApiOAuthProvider {
  return (API_OAUTH_PROVIDERS as readonly string[]).includes(provider);
}
