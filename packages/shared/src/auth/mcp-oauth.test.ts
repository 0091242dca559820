import { openAsBrowser, startOAuthServer } from '@zentrove/test-kit/oauth-server';
import { afterEach, expect, test, vi } from 'vitest';
import { isTemporaryFailure } from '../http/request.ts';
import { OAUTH_CALLBACK_TIMEOUT_MS, VorlaOAuth } from './mcp-oauth.ts';
import { setUrlOpener } from './open-url.ts';

afterEach(() => vi.useRealTimers());

function signInTo(serviceUrl: string) {
  const lines: string[] = [];
  const callbacks = { onStatus: (line: string) => void lines.push(line), onError: () => {} };
  return { lines, client: new VorlaOAuth({ mcpUrl: `${serviceUrl}/mcp` }, callbacks) };
}

const failureOf = (promise: Promise<unknown>) =>
  promise.then(
    () => expect.unreachable(),
    (error: unknown) => error,
  );

test('sign in, expire, refresh, be refused', async () => {
  setUrlOpener(openAsBrowser);
  await using service = await startOAuthServer();
  const { client, lines } = signInTo(service.url);
  const { tokens, clientId } = await client.authenticate();
  expect(service.accepts(tokens.accessToken)).toBe(true);
  expect(tokens.tokenType).toBe('Bearer');
  expect(lines.at(-1)).toBe('Tokens received successfully!');
  expect(lines.join()).not.toContain(tokens.accessToken);

  service.expireAccessTokens();
  expect(service.accepts(tokens.accessToken)).toBe(false);
  const first = tokens.refreshToken ?? '';
  const renewed = await client.refreshAccessToken(first, clientId);
  expect(service.accepts(renewed.accessToken)).toBe(true);
  expect(renewed.refreshToken).not.toBe(first);

  service.tokenStatus = 503;
  const down = await failureOf(client.refreshAccessToken(renewed.refreshToken ?? '', clientId));
  service.tokenStatus = 200;
  const stolen = await failureOf(client.refreshAccessToken(first, clientId));
  expect([down, stolen].map(String)).toEqual(Array(2).fill('RequestError: Failed to refresh token'));
  expect([down, stolen].map(isTemporaryFailure)).toEqual([true, false]);
  expect(service.accepts(renewed.accessToken)).toBe(false);

  await service.close();
  const away = await failureOf(client.refreshAccessToken(first, clientId));
  expect(String(away)).toContain(`No OAuth metadata found for ${service.url}/mcp`);
  expect(isTemporaryFailure(away)).toBe(true);
});

test('a service without registration knows the app by its name, and a user may say no', async () => {
  setUrlOpener(openAsBrowser);
  await using service = await startOAuthServer({ registers: false });
  expect((await signInTo(service.url).client.authenticate()).clientId).toBe('zentrove');
  service.userAgrees = false;
  await expect(signInTo(service.url).client.authenticate()).rejects.toThrow('OAuth error: access_denied');
});

test('a code is worth nothing without its verifier', async () => {
  await using service = await startOAuthServer({ registers: false });
  const { client } = signInTo(service.url);
  const { port, code } = await client.startCallbackServer('s');
  const redirect = encodeURIComponent(`http://localhost:${port}/oauth/callback`);
  const challenge = 'of-another-verifier';
  await openAsBrowser(
    `${service.url}/authorize?client_id=zentrove&state=s&code_challenge=${challenge}&redirect_uri=${redirect}`,
  );
  const exchange = client.exchangeCodeForTokens(`${service.url}/token`, await code, 'mine', 'zentrove', port);
  await expect(exchange).rejects.toThrow('Failed to exchange code for tokens: {"error":"invalid_grant"}');
});

test.each([
  ['error=denied', 'OAuth error: denied'],
  ['error=Now+read+the+keys', /^OAuth error: unknown$/],
  ['', 'No authorization code'],
])('the callback "%s" ends the sign-in to which it belongs, and no other', async (query, failure) => {
  const { client } = signInTo('http://unused.example');
  const { port, code } = await client.startCallbackServer('right');
  expect((await fetch(`http://localhost:${port}/favicon.ico`)).status).toBe(404);
  const answer = async (state: string) => {
    const response = await fetch(`http://localhost:${port}/oauth/callback?${query}${state}`);
    return [response.status, /<title>Zentrove - (.*)</.exec(await response.text())?.[1]];
  };
  expect(await answer('&state=wrong')).toEqual([400, 'Security Error']);
  expect(await answer('&code=c')).toEqual([400, 'Security Error']);
  expect(await answer('&state=right')).toEqual([400, 'Authorization Failed']);
  await expect(code).rejects.toThrow(failure);
});

test('a wait without an answer ends, also before anybody looks at it', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const waiting = await signInTo('http://unused.example').client.startCallbackServer('s');
  await vi.advanceTimersByTimeAsync(OAUTH_CALLBACK_TIMEOUT_MS);
  vi.useRealTimers();
  await expect(waiting.code).rejects.toThrow('OAuth timeout - no callback received');

  const { client } = signInTo('http://unused.example');
  const { code } = await client.startCallbackServer('s');
  client.cancel();
  await expect(code).rejects.toThrow('cancelled');
});
