import { fetchHeaders, readRefusal } from '../http/request.ts';
import { getEarlierEndpoint, getMcpEndpoint, type McpEndpoint } from './mcp-url.ts';

// What the answer to a ping tells of a remote server.

export type RemoteServer = McpEndpoint & { headers?: Record<string, string> };

const TIMEOUT_MS = 10_000;
const MAX_REDIRECTS = 5;
/** With them a server says that it wants a session or a sign-in first, often in words of its own. */
const REFUSALS = [400, 401];
/** With them a server says that it does not know this kind of request. */
const MISUNDERSTANDINGS = [404, 405];

/** By the address that was given, so that each server is looked for once. */
const foundEndpoints = new Map<string, McpEndpoint>();

/** A server that sends its visitors to another one, which the token is not for. */
export class MovedServerError extends Error {}

/**
 * Finds out where and how a server speaks MCP: at the address that was given, where that leads to on the same computer, or else
 * where the app has looked for it in earlier versions. One that is silent, or speaks it nowhere, stays where it is.
 */
export async function findServer(server: RemoteServer): Promise<RemoteServer> {
  const known = foundEndpoints.get(server.url);
  if (known) return { ...server, ...known };
  try {
    const { endpoint, isSure } = await locate(server);
    if (isSure) foundEndpoints.set(server.url, endpoint);
    return { ...server, ...endpoint };
  } catch {
    return server;
  }
}

async function locate(server: RemoteServer): Promise<{ endpoint: McpEndpoint; isSure: boolean }> {
  const { answer, endpoint } = await ping(server);
  if (await speaksMcp(answer)) return { endpoint, isSure: true };
  if (MISUNDERSTANDINGS.includes(answer.status)) {
    // Some speak only the older protocol, and some the newer one at the address of the older.
    const type = endpoint.type === 'http' ? 'sse' : 'http';
    const other = await ping({ ...server, ...endpoint, type });
    if (await speaksMcp(other.answer)) return { endpoint: other.endpoint, isSure: true };
  }
  const earlier = getEarlierEndpoint(server.url);
  const below = earlier.url === server.url ? undefined : await ping({ ...server, ...earlier });
  if (below && (await speaksMcp(below.answer))) return { endpoint: below.endpoint, isSure: true };
  // Whoever wants a sign-in is there, and all else may come from the page of a portal.
  const isBelow = below?.answer.status === 401 && !REFUSALS.includes(answer.status);
  const found = isBelow ? below.endpoint : answer.status === 401 ? endpoint : server;
  return { endpoint: { type: found.type, url: found.url }, isSure: false };
}

/** As `findServer`, for whoever tests a server: it may have got another version since it was found. */
export function findServerAnew(server: RemoteServer): Promise<RemoteServer> {
  foundEndpoints.delete(server.url);
  return findServer(server);
}

/** As `findServer`, for whoever has no token yet. */
export async function findMcpUrl(url: string): Promise<string> {
  return (await findServer(getMcpEndpoint(url))).url;
}

/** Whether a remote server refuses its token, or the lack of one. Fails when it does not answer itself. */
export async function isRefused(server: RemoteServer): Promise<boolean> {
  const { answer } = await ping(server);
  const next = findNext(server.url, answer);
  // Without a token, the agent goes along by itself where it may ask the same there.
  if (next && (server.headers || ![307, 308].includes(answer.status))) {
    throw new MovedServerError(
      `it sends the app on to ${next.origin}. If that is its new address, ask the agent to change it`,
    );
  }
  if (answer.status !== 401) return false;
  // Nobody on the way asks for such a token, and some servers say it with a page.
  if (/\bbearer\b/i.test(answer.headers.get('www-authenticate') ?? '')) return true;
  const refusal = await readRefusal(answer);
  if (refusal.status === undefined) throw refusal;
  return true;
}

/** Gives the first answer that leads no further on the same computer. */
async function ping({
  type,
  url,
  headers,
}: RemoteServer): Promise<{ answer: Response; endpoint: McpEndpoint }> {
  const request = {
    method: type === 'sse' ? 'GET' : 'POST',
    headers: {
      ...headers,
      Accept: 'application/json, text/event-stream',
      'Content-Type': 'application/json',
    },
    ...(type === 'http' && { body: JSON.stringify({ jsonrpc: '2.0', id: 1, method: 'ping' }) }),
    // The token is for this server alone.
    redirect: 'manual' as const,
  };
  let target = url;
  for (let step = 0; ; step += 1) {
    const answer = await fetchHeaders(target, request, TIMEOUT_MS);
    const next = findNext(target, answer);
    if (!next || !isSameServer(new URL(target), next) || step === MAX_REDIRECTS) {
      return { answer, endpoint: { type, url: target } };
    }
    target = next.href;
  }
}

function findNext(url: string, { status, headers }: Response): URL | undefined {
  const location = headers.get('location');
  const isRedirect = location !== null && status >= 300 && status <= 399 && URL.canParse(location, url);
  return isRedirect ? new URL(location, url) : undefined;
}

/** Many servers are named without the last letters of their address, or without encryption. */
function isSameServer(from: URL, to: URL): boolean {
  return from.host === to.host && (from.protocol === to.protocol || to.protocol === 'https:');
}

/** Also who refuses a ping may do so in words of the protocol. */
async function speaksMcp(answer: Response): Promise<boolean> {
  const isStream = /^text\/event-stream\b/i.test(answer.headers.get('content-type') ?? '');
  return (answer.ok && isStream) || (await answer.text()).includes('"jsonrpc"');
}
