import { fetchHeaders, readRefusal } from '../http/request.ts';
import { getEarlierEndpoint, getMcpEndpoint, type McpEndpoint } from './mcp-url.ts';

// What the answer to a ping tells of a remote server.

export type RemoteServer = McpEndpoint & { headers?: Record<string, string> };

const TIMEOUT_MS = 10_000;
/** With them a server says that it wants a session or a sign-in first, often in words of its own. */
const REFUSALS = [400, 401];

/** By the address that was given, so that each server is looked for once. */
const foundEndpoints = new Map<string, McpEndpoint>();

/**
 * Finds out where a server speaks MCP: at the address that was given, or else where the app has looked for it in earlier versions.
 * One that is silent, or speaks it nowhere, stays where it is.
 */
export async function findServer(server: RemoteServer): Promise<RemoteServer> {
  const { type, url } = server;
  const earlier = getEarlierEndpoint(url);
  if (earlier.url === url) return server;
  const known = foundEndpoints.get(url);
  if (known) return { ...server, ...known };
  const keep = (endpoint: McpEndpoint) => {
    foundEndpoints.set(url, endpoint);
    return { ...server, ...endpoint };
  };
  try {
    const answer = await ping(server);
    if (await speaksMcp(answer)) return keep({ type, url });
    const other = { ...server, ...earlier };
    const otherAnswer = await ping(other);
    if (await speaksMcp(otherAnswer)) return keep(earlier);
    return otherAnswer.status === 401 && !REFUSALS.includes(answer.status) ? other : server;
  } catch {
    return server;
  }
}

/** As `findServer`, for whoever has no token yet. */
export async function findMcpUrl(url: string): Promise<string> {
  return (await findServer(getMcpEndpoint(url))).url;
}

/** Whether a remote server refuses its token, or the lack of one. Fails when it does not answer itself. */
export async function isRefused(server: RemoteServer): Promise<boolean> {
  const answer = await ping(server);
  if (answer.status !== 401) return false;
  // Nobody on the way asks for such a token, and some servers say it with a page.
  if (/\bbearer\b/i.test(answer.headers.get('www-authenticate') ?? '')) return true;
  const refusal = await readRefusal(answer);
  if (refusal.status === undefined) throw refusal;
  return true;
}

function ping({ type, url, headers }: RemoteServer): Promise<Response> {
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
  return fetchHeaders(url, request, TIMEOUT_MS);
}

/** Also who refuses a ping may do so in words of the protocol. */
async function speaksMcp(answer: Response): Promise<boolean> {
  const isStream = /^text\/event-stream\b/i.test(answer.headers.get('content-type') ?? '');
  return (answer.ok && isStream) || (await answer.text()).includes('"jsonrpc"');
}
