import { VorlaOAuth } from '@zentrove/shared/auth/mcp-oauth';
import { findMcpUrl } from '@zentrove/shared/sources/remote-server';
import type { McpValidationResult } from '#contract/channels/accounts';
import { ipcLog } from '../logger.ts';

/** For as long as the app runs: a window can try the server out with its sign-in, and never holds the token. */
const accessTokens = new Map<string, string>();

/** Signs in to a remote MCP server, and gives the client id that it knows the app by. */
export async function signInToMcpServer(serverUrl: string): Promise<string> {
  ipcLog.info('[Onboarding:Main] ONBOARDING_START_MCP_OAUTH received');
  const oauth = new VorlaOAuth(
    { mcpUrl: await findMcpUrl(serverUrl) },
    {
      onStatus: (status) => ipcLog.info('[Onboarding:Main] MCP OAuth status:', status),
      onError: (error) => ipcLog.error('[Onboarding:Main] MCP OAuth error:', error),
    },
  );
  const { tokens, clientId } = await oauth.authenticate();
  accessTokens.set(serverUrl, tokens.accessToken);
  return clientId;
}

export async function validateMcpServer(
  serverUrl: string,
  accessToken?: string,
): Promise<McpValidationResult> {
  const { validateMcpConnection } = await import('@zentrove/shared/agent/mcp/validate-remote');
  return validateMcpConnection({
    mcpUrl: serverUrl,
    mcpAccessToken: accessToken ?? accessTokens.get(serverUrl),
  });
}
