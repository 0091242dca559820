/** How a remote server is reached. */
export interface McpEndpoint {
  type: 'http' | 'sse';
  url: string;
}

/**
 * Tells where and how to reach the server that a user has named. An address with "/sse" in its path speaks the older
 * protocol, whatever the settings of its source say. Throws when the text is no URL.
 */
export function getMcpEndpoint(url: string): McpEndpoint {
  const normalized = normalizeMcpUrl(url);
  return { type: new URL(normalized).pathname.includes('/sse') ? 'sse' : 'http', url: normalized };
}

/** Completes the path. What stands behind it, often a key, stays as it is. */
export function normalizeMcpUrl(url: string): string {
  const address = new URL(url);
  const path = address.pathname.replace(/\/+$/, '');
  address.pathname = path.endsWith('/sse') || path.endsWith('/mcp') ? path : `${path}/mcp`;
  return address.href;
}
