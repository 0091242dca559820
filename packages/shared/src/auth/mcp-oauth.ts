import type { RequestListener, ServerResponse } from 'node:http';
import { generateCallbackPage, type CallbackPageOptions } from '@zentrove/core/auth/callback-page';
import { reasonOf } from '@zentrove/core/text/reason-of';
import { z } from 'zod';
import { fetchWithTimeout, readRefusal, RequestError } from '../http/request.ts';
import { pending } from './callback-server.ts';
import { LoopbackServer } from './loopback-server.ts';
import {
  discoverOAuthMetadata,
  RENEWAL_SCOPE,
  withoutQuery,
  type AuthServerMetadata,
} from './oauth-discovery.ts';
import { buildOAuthDeeplinkUrl, openOAuthUrl } from './open-url.ts';
import { generatePKCE, generateState } from './pkce.ts';
import type { OAuthCallbacks, OAuthSessionContext } from './sign-in.ts';
import { readAnswer, requestTokens, toRefreshedToken, type TokenAnswer } from './token-request.ts';

export const CALLBACK_PORT_START = 8914;
export const CALLBACK_PORT_END = 8924;
export const CALLBACK_PATH = '/oauth/callback';
export const OAUTH_CALLBACK_TIMEOUT_MS = 120_000;
const CLIENT_NAME = 'Zentrove';
const DEFAULT_CLIENT_ID = 'zentrove';
/** "access_denied" */
const ERROR_CODE = /^(?=.{1,40}$)[a-z]+(?:_[a-z]+){0,3}$/;

const ClientSchema = z.object({ client_id: z.string().min(1) });

export interface McpOAuthConfig {
  mcpUrl: string;
}

export interface OAuthTokens {
  accessToken: string;
  refreshToken?: string;
  /** In milliseconds since the epoch. A token without it is good until the server refuses it. */
  expiresAt?: number;
  tokenType: string;
}

/** One sign-in to a remote MCP server, or one refresh of its token. */
export class VorlaOAuth {
  readonly #config: McpOAuthConfig;
  readonly #callbacks: OAuthCallbacks;
  readonly #sessionContext: OAuthSessionContext | undefined;
  #server: LoopbackServer | undefined;
  #callbackTimeout: NodeJS.Timeout | undefined;
  #failCode: (error: Error) => void = () => {};

  constructor(config: McpOAuthConfig, callbacks: OAuthCallbacks, sessionContext?: OAuthSessionContext) {
    this.#config = config;
    this.#callbacks = callbacks;
    this.#sessionContext = sessionContext;
  }

  async getServerMetadata(): Promise<AuthServerMetadata> {
    const { mcpUrl } = this.#config;
    const metadata = await discoverOAuthMetadata(mcpUrl, this.#callbacks.onStatus);
    if (metadata) return metadata;
    // Nobody who could refuse a refresh has been asked: whoever is signed in stays so.
    throw new RequestError(`No OAuth metadata found for ${withoutQuery(mcpUrl)}`);
  }

  async registerClient(
    registrationEndpoint: string,
    port: number,
    scope?: string,
  ): Promise<z.infer<typeof ClientSchema>> {
    const answer = await fetchWithTimeout(registrationEndpoint, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({
        client_name: CLIENT_NAME,
        redirect_uris: [redirectUri(port)],
        grant_types: ['authorization_code', 'refresh_token'],
        response_types: ['code'],
        token_endpoint_auth_method: 'none',
        ...(scope && { scope }),
      }),
    });
    if (!answer.ok) {
      throw await readRefusal(answer, (text) => `Failed to register OAuth client: ${text}`);
    }
    return readAnswer(
      answer,
      ClientSchema,
      'Failed to register OAuth client: the answer names no client id.',
    );
  }

  async exchangeCodeForTokens(
    tokenEndpoint: string,
    code: string,
    codeVerifier: string,
    clientId: string,
    port: number,
    resource?: string,
  ): Promise<OAuthTokens> {
    const answer = await requestTokens({
      url: tokenEndpoint,
      sentAs: 'form',
      fields: {
        grant_type: 'authorization_code',
        code,
        redirect_uri: redirectUri(port),
        client_id: clientId,
        code_verifier: codeVerifier,
        ...(resource && { resource }),
      },
      describeRefusal: (text) => `Failed to exchange code for tokens: ${text}`,
    });
    return toOAuthTokens(answer);
  }

  async refreshAccessToken(refreshToken: string, clientId: string): Promise<OAuthTokens> {
    const { token_endpoint, resource } = await this.getServerMetadata();
    const answer = await requestTokens({
      url: token_endpoint,
      sentAs: 'form',
      fields: {
        grant_type: 'refresh_token',
        refresh_token: refreshToken,
        client_id: clientId,
        ...(resource && { resource }),
      },
      describeRefusal: () => 'Failed to refresh token',
    });
    return { refreshToken, ...toOAuthTokens(answer) };
  }

  async checkAuthRequired(): Promise<boolean> {
    const { onStatus } = this.#callbacks;
    onStatus('Checking if authentication is required...');
    try {
      const metadata = await discoverOAuthMetadata(this.#config.mcpUrl, onStatus);
      onStatus(
        metadata
          ? 'OAuth required - server has OAuth metadata'
          : 'No OAuth metadata found - server may be public',
      );
      return metadata !== undefined;
    } catch {
      onStatus('Could not reach OAuth metadata - assuming public');
      return false;
    }
  }

  async authenticate(): Promise<{ tokens: OAuthTokens; clientId: string }> {
    const { onStatus } = this.#callbacks;
    onStatus('Fetching OAuth server configuration...');
    const metadata = await this.#telling('Failed to get OAuth metadata', () => this.getServerMetadata());
    onStatus(`Found OAuth endpoints at ${withoutQuery(this.#config.mcpUrl)}`);

    const { verifier, challenge } = generatePKCE();
    const state = generateState();
    onStatus('Generated PKCE challenge and state');

    onStatus('Starting callback server...');
    const { port, code } = await this.#telling('Failed to start callback server', () =>
      this.startCallbackServer(state),
    );
    onStatus(`Callback server listening on port ${port}`);
    try {
      const clientId = await this.#obtainClientId(metadata, port);
      const page = new URL(metadata.authorization_endpoint);
      page.searchParams.set('response_type', 'code');
      page.searchParams.set('client_id', clientId);
      page.searchParams.set('redirect_uri', redirectUri(port));
      page.searchParams.set('state', state);
      page.searchParams.set('code_challenge', challenge);
      page.searchParams.set('code_challenge_method', 'S256');
      const { scope, resource } = metadata;
      if (scope) page.searchParams.set('scope', scope);
      // Some give no token that can be renewed unless the user agrees anew.
      if (scope?.includes(RENEWAL_SCOPE)) page.searchParams.set('prompt', 'consent');
      if (resource) page.searchParams.set('resource', resource);
      onStatus('Opening browser for authorization...');
      await openOAuthUrl(page.href);
      onStatus('Waiting for you to authorize in browser...');

      const authorizationCode = await code;
      onStatus('Authorization code received!');
      onStatus('Exchanging authorization code for tokens...');
      const tokens = await this.exchangeCodeForTokens(
        metadata.token_endpoint,
        authorizationCode,
        verifier,
        clientId,
        port,
        resource,
      );
      onStatus('Tokens received successfully!');
      return { tokens, clientId };
    } finally {
      this.stopServer();
    }
  }

  async #obtainClientId({ registration_endpoint, scope }: AuthServerMetadata, port: number): Promise<string> {
    const { onStatus } = this.#callbacks;
    if (!registration_endpoint) {
      onStatus(`Using default client ID: ${DEFAULT_CLIENT_ID}`);
      return DEFAULT_CLIENT_ID;
    }
    onStatus(`Registering client at ${registration_endpoint}...`);
    const client = await this.#telling('Client registration failed', () =>
      this.registerClient(registration_endpoint, port, scope),
    );
    onStatus(`Registered as client: ${client.client_id}`);
    return client.client_id;
  }

  async #telling<Result>(failure: string, run: () => Promise<Result>): Promise<Result> {
    try {
      return await run();
    } catch (error) {
      this.#callbacks.onStatus(`${failure}: ${reasonOf(error)}`);
      throw error;
    }
  }

  /** Waits for the browser on a port of this computer. `code` fails when it does not bring one. */
  async startCallbackServer(expectedState: string): Promise<{ port: number; code: Promise<string> }> {
    const { promise: code, resolve, reject } = pending<string>();
    this.#failCode = reject;
    this.clearCallbackTimeout();
    this.#callbackTimeout = setTimeout(() => {
      this.stopServer();
      reject(new Error('OAuth timeout - no callback received'));
    }, OAUTH_CALLBACK_TIMEOUT_MS);

    const server = new LoopbackServer(
      this.#answerCallback(expectedState, (result) => {
        this.stopServer();
        if (result instanceof Error) reject(result);
        else resolve(result);
      }),
    );
    const fail = (error: Error) => {
      this.stopServer();
      reject(new Error(`Callback server error: ${error.message}`));
    };
    try {
      if (!(await server.listen(CALLBACK_PORT_START, CALLBACK_PORT_END, fail))) {
        const ports = `${CALLBACK_PORT_START}-${CALLBACK_PORT_END}`;
        throw new Error(`All OAuth callback ports (${ports}) are in use. Please restart the application.`);
      }
    } catch (error) {
      this.clearCallbackTimeout();
      throw error;
    }
    this.#server = server;
    return { port: server.port, code };
  }

  #answerCallback(expectedState: string, settle: (result: string | Error) => void): RequestListener {
    const refuse = (response: ServerResponse, title: string, errorDetail: string) =>
      answerWithPage(response, 400, { title, isSuccess: false, errorDetail });
    return (request, response) => {
      const target = `http://localhost${request.url}`;
      const { pathname, searchParams } = new URL(URL.canParse(target) ? target : 'http://localhost');
      if (pathname !== CALLBACK_PATH) return response.writeHead(404).end('Not found');

      // A tab of an earlier sign-in, or any web page. The one that is under way goes on.
      if (searchParams.get('state') !== expectedState) {
        return refuse(response, 'Security Error', 'State mismatch - possible CSRF attack.');
      }
      const error = searchParams.get('error');
      if (error) {
        // The agent reads why a sign-in has failed.
        const code = ERROR_CODE.test(error) ? error : 'unknown';
        refuse(response, 'Authorization Failed', code);
        return settle(new Error(`OAuth error: ${code}`));
      }
      const code = searchParams.get('code');
      if (!code) {
        refuse(response, 'Authorization Failed', 'No authorization code received.');
        return settle(new Error('No authorization code'));
      }
      const deeplinkUrl = buildOAuthDeeplinkUrl(this.#sessionContext);
      answerWithPage(response, 200, { title: 'Authorization Successful', isSuccess: true, deeplinkUrl });
      settle(code);
    };
  }

  clearCallbackTimeout(): void {
    clearTimeout(this.#callbackTimeout);
    this.#callbackTimeout = undefined;
  }

  stopServer(): void {
    this.clearCallbackTimeout();
    this.#server?.close();
    this.#server = undefined;
  }

  /** Ends a sign-in that waits for the browser. */
  cancel(): void {
    this.stopServer();
    this.#failCode(new Error('The sign-in was cancelled.'));
  }
}

function redirectUri(port: number): string {
  return `http://localhost:${port}${CALLBACK_PATH}`;
}

function answerWithPage(response: ServerResponse, status: number, page: CallbackPageOptions): void {
  response.writeHead(status, { 'Content-Type': 'text/html' }).end(generateCallbackPage(page));
}

function toOAuthTokens(answer: TokenAnswer): OAuthTokens {
  return { ...toRefreshedToken(answer), tokenType: answer.token_type || 'Bearer' };
}
