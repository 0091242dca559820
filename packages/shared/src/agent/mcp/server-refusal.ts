import { fetchHeaders } from '../../http/request.ts';
import type { McpEndpoint } from '../../sources/mcp-url.ts';

export type RemoteServer = McpEndpoint & { headers?: Record<string, string> };

const TIMEOUT_MS = 10_000;

/** Whether a remote server refuses its token, or the lack of one. Fails when it does not answer at all. */
export async function isRefused({ type, url, headers }: RemoteServer): Promise<boolean> {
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
  const { status } = await fetchHeaders(url, request, TIMEOUT_MS);
  return status === 401;
}
