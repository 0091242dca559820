import { z } from 'zod';
import { fetchWithTimeout, readRefusal } from '../http/request.ts';
import { readAnswer, requestTokens, type TokenAnswer } from './token-request.ts';

// The web service that keeps the client secrets of the providers: it trades codes and refresh tokens for new tokens,
// and sends browsers that a provider allows only to go to a public address on to this computer.

/** Without a "/" at its end. There is no sign-in through the proxy while it is empty. */
export const OAUTH_PROXY_URL = process.env.OAUTH_PROXY_URL ?? '';

const ClientSchema = z.object({ client_id: z.string() }).optional().catch(undefined);
const OAuthProxyConfigSchema = z.object({
  google: ClientSchema,
  slack: ClientSchema,
  shopify: ClientSchema,
  qbo: ClientSchema,
  xero: ClientSchema,
});
export type OAuthProxyConfig = z.infer<typeof OAuthProxyConfigSchema>;
export type ProxyTokenResponse = TokenAnswer;

interface CodeExchange {
  code: string;
  /** The one that the authorization address has named. */
  redirectUri: string;
}

let cachedConfig: OAuthProxyConfig | undefined;

export async function fetchOAuthConfig(): Promise<OAuthProxyConfig> {
  if (cachedConfig) return cachedConfig;
  const response = await fetchWithTimeout(proxyAddress('/api/oauth/config'));
  if (!response.ok) {
    throw await readRefusal(response, () => `Failed to fetch OAuth config from proxy: ${response.status}`);
  }
  cachedConfig = await readAnswer(
    response,
    OAuthProxyConfigSchema,
    'The OAuth proxy has sent no configuration. Is OAUTH_PROXY_URL right?',
  );
  return cachedConfig;
}

export const getGoogleClientId = () => getClientId('google', 'Google OAuth not configured on proxy server');
export const getSlackClientId = () => getClientId('slack', 'Slack OAuth not configured on proxy server');
export const getShopifyClientId = () =>
  getClientId('shopify', 'Shopify OAuth not configured on proxy server');
export const getQboClientId = () =>
  getClientId(
    'qbo',
    `QBO OAuth is not configured on proxy server (${OAUTH_PROXY_URL}). Set QBO_OAUTH_CLIENT_ID and QBO_OAUTH_CLIENT_SECRET on Tarnwick, then redeploy.`,
  );
export const getXeroClientId = () =>
  getClientId(
    'xero',
    `Xero OAuth is not configured on proxy server (${OAUTH_PROXY_URL}). Set XERO_OAUTH_CLIENT_ID and XERO_OAUTH_CLIENT_SECRET on Tarnwick, then redeploy.`,
  );

export const getSlackRedirectUri = (port: string) => proxyAddress(`/oauth/callback/slack?port=${port}`);
export const getShopifyRedirectUri = () => proxyAddress('/oauth/callback/shopify');
export const getQboRedirectUri = () => proxyAddress('/oauth/callback/qbo');
export const getXeroRedirectUri = () => proxyAddress('/oauth/callback/xero');

export const proxyGoogleTokenExchange = ({
  code,
  codeVerifier,
  redirectUri,
}: CodeExchange & { codeVerifier: string }) =>
  exchange('Google', '/api/oauth/token', { code, code_verifier: codeVerifier, redirect_uri: redirectUri });
export const proxySlackTokenExchange = ({ code, redirectUri }: CodeExchange) =>
  exchange('Slack', '/api/oauth/slack/token', { code, redirect_uri: redirectUri });
export const proxyShopifyTokenExchange = ({ code, shop, redirectUri }: CodeExchange & { shop: string }) =>
  exchange('Shopify', '/api/oauth/shopify/token', { code, shop, redirect_uri: redirectUri });
export const proxyQboTokenExchange = ({ code, redirectUri }: CodeExchange) =>
  exchange('QBO', '/api/oauth/qbo/token', { code, redirect_uri: redirectUri });
export const proxyXeroTokenExchange = ({ code, redirectUri }: CodeExchange) =>
  exchange('Xero', '/api/oauth/xero/token', { code, redirect_uri: redirectUri });

export const proxyGoogleTokenRefresh = (refreshToken: string) =>
  refresh('Google', '/api/oauth/refresh', { refresh_token: refreshToken });
export const proxySlackTokenRefresh = (refreshToken: string) =>
  refresh('Slack', '/api/oauth/slack/refresh', { refresh_token: refreshToken });
export const proxyShopifyTokenRefresh = (shop: string, refreshToken: string) =>
  refresh('Shopify', '/api/oauth/shopify/refresh', { shop, refresh_token: refreshToken });
export const proxyQboTokenRefresh = (refreshToken: string) =>
  refresh('QBO', '/api/oauth/qbo/refresh', { refresh_token: refreshToken });
export const proxyXeroTokenRefresh = (refreshToken: string) =>
  refresh('Xero', '/api/oauth/xero/refresh', { refresh_token: refreshToken });

async function getClientId(provider: keyof OAuthProxyConfig, missing: string): Promise<string> {
  const clientId = (await fetchOAuthConfig())[provider]?.client_id;
  if (!clientId) throw new Error(missing);
  return clientId;
}

function exchange(
  provider: string,
  path: string,
  fields: Record<string, string>,
): Promise<ProxyTokenResponse> {
  return requestTokens({
    url: proxyAddress(path),
    sentAs: 'json',
    fields,
    describeRefusal: (answer) => `${provider} token exchange failed via proxy: ${answer}`,
  });
}

function refresh(
  provider: string,
  path: string,
  fields: Record<string, string>,
): Promise<ProxyTokenResponse> {
  return requestTokens({
    url: proxyAddress(path),
    sentAs: 'json',
    fields,
    describeRefusal: () => `Failed to refresh ${provider} token via proxy`,
  });
}

function proxyAddress(path: string): string {
  if (!OAUTH_PROXY_URL) {
    throw new Error(
      'The OAuth proxy is not configured. Set the environment variable OAUTH_PROXY_URL to its address and start the app again.',
    );
  }
  return OAUTH_PROXY_URL + path;
}
