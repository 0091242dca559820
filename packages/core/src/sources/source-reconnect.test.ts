import { expect, test } from 'vitest';
import { isAuthReconnectEligible, isAuthReconnectErrorMessage } from './source-reconnect.ts';
import type { LoadedSource } from './source.ts';

test.each([
  ['HTTP 401 Unauthorized: token missing or expired', true],
  ['403: no access', true],
  ['Please re-authenticate to continue', true],
  ['Token has expired and must be refreshed', true],
  ['token  is missing', true],
  ['order 4012 was not found', false],
  ['Connection reset by peer', false],
  ['', false],
  [null, false],
  [undefined, false],
])('%j is about the sign-in: %s', (message, expected) => {
  expect(isAuthReconnectErrorMessage(message)).toBe(expected);
});

const oauth = { transport: 'http', authType: 'oauth' };
const stdio = { transport: 'stdio', authType: 'oauth' };

test.each<[config: object, isEligible: boolean, withoutLocalServers: boolean]>([
  [{ type: 'mcp', mcp: oauth, connectionStatus: 'needs_auth', connectionError: 'Timeout' }, true, true],
  [{ type: 'mcp', mcp: stdio, connectionStatus: 'needs_auth' }, true, false],
  [{ type: 'api', connectionStatus: 'failed', connectionError: 'HTTP 401' }, true, true],
  [{ type: 'api', connectionStatus: 'failed' }, false, false],
  [{ type: 'api', connectionStatus: 'connected', connectionError: 'HTTP 401' }, false, false],
  [{ type: 'mcp', mcp: oauth }, true, true],
  [{ type: 'mcp', mcp: oauth, isAuthenticated: true }, false, false],
  [{ type: 'mcp', mcp: stdio }, false, false],
  [{ type: 'local' }, false, false],
])('%j can be connected again: %s', (config, isEligible, withoutLocalServers) => {
  const source = { config } as LoadedSource;
  expect(isAuthReconnectEligible(source)).toBe(isEligible);
  expect(isAuthReconnectEligible(source, false)).toBe(withoutLocalServers);
});
