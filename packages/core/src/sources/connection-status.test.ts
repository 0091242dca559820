import { expect, test } from 'vitest';
import { deriveConnectionStatus } from './connection-status.ts';
import { isMentionableSource } from './mentionable-sources.ts';
import { isAuthReconnectEligible } from './source-reconnect.ts';
import type { LoadedSource } from './source.ts';

const stdio = { transport: 'stdio', command: 'x' } as const;
const bearer = { baseUrl: 'https://a.test', authType: 'bearer' } as const;

test.each<[config: object, localMcpEnabled: boolean | undefined, status: string, canReconnect: boolean]>([
  [{ type: 'mcp', mcp: stdio, connectionStatus: 'needs_auth' }, false, 'local_disabled', false],
  [{ type: 'mcp', mcp: stdio }, undefined, 'untested', false],
  [{ type: 'mcp', mcp: { ...stdio, authType: 'oauth' } }, undefined, 'needs_auth', false],
  [{ connectionStatus: 'failed', isAuthenticated: true }, undefined, 'failed', false],
  [{ api: bearer }, undefined, 'needs_auth', true],
  [{ api: bearer, isAuthenticated: true }, undefined, 'connected', false],
  [{ api: { ...bearer, authType: 'none' }, mcp: { authType: 'none' } }, undefined, 'untested', false],
  [{ type: 'local' }, undefined, 'connected', false],
  [{ api: bearer, connectionStatus: 'needs_auth', enabled: false }, undefined, 'disabled', false],
  [{ api: bearer, connectionStatus: 'fine' }, undefined, 'needs_auth', true],
  [{ api: bearer, connectionStatus: 'toString' }, undefined, 'needs_auth', true],
])(
  'a source with %j, local servers allowed: %s, is "%s"',
  (config, localMcpEnabled, status, canReconnect) => {
    const source = { config: { name: 'Wiki', slug: 'wiki', type: 'api', ...config } } as LoadedSource;
    expect(deriveConnectionStatus(source, localMcpEnabled)).toBe(status);
    expect(isAuthReconnectEligible(source, localMcpEnabled)).toBe(canReconnect);
    expect(isMentionableSource(source)).toBe(status === 'connected');
  },
);
