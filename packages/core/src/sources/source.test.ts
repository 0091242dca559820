import { expect, test } from 'vitest';
import { getPackagedSourceAuthMode } from './packaged-source.ts';
import type { FolderSourceConfig } from './source-config.ts';
import { isOAuthSource, isSourceUsable } from './source.ts';

const bearer = { baseUrl: 'https://a.example', authType: 'bearer' } as const;

test.each<[Partial<FolderSourceConfig>, boolean]>([
  [{ type: 'local' }, true],
  [{ type: 'local', enabled: false, isAuthenticated: true }, false],
  [{ type: 'local', enabled: undefined }, false],
  [{ mcp: { transport: 'stdio', command: 'serve' } }, true],
  [{ mcp: { url: 'https://a.example', authType: 'none' } }, true],
  [{ mcp: { url: 'https://a.example', authType: 'oauth' } }, false],
  [{ api: bearer }, false],
  [{ api: bearer, isAuthenticated: true, connectionStatus: 'failed' }, true],
  [{ api: bearer, mcp: { authType: 'none' } }, true],
  [{ api: { ...bearer, authType: 'none' }, mcp: { authType: 'bearer' } }, false],
])('whether an agent may be given a source with %j: %s', (settings, isUsable) => {
  const config: FolderSourceConfig = {
    ...{ id: 'mail_1', name: 'Mail', slug: 'mail', enabled: true, provider: 'mail', type: 'api' },
    ...settings,
  };
  expect(isSourceUsable({ config })).toBe(isUsable);
});

test.each<[Partial<FolderSourceConfig>, isOAuth: boolean, authMode: string]>([
  [{ provider: 'slack', type: 'api', api: bearer }, true, 'oauth'],
  [{ provider: 'Slack', type: 'api', api: bearer }, false, 'credential'],
  [{ provider: 'slack', type: 'api', api: { ...bearer, authType: 'none' } }, true, 'none'],
  [{ provider: 'slack', type: 'local', api: bearer }, false, 'none'],
  [{ type: 'mcp', mcp: { authType: 'oauth' } }, true, 'oauth'],
  [{ type: 'mcp', mcp: { authType: 'bearer' } }, false, 'credential'],
  [{ provider: 'ramp', type: 'mcp', mcp: { transport: 'stdio', authType: 'none' } }, false, 'credential'],
  [{ provider: 'signal', type: 'mcp', mcp: { transport: 'stdio', authType: 'none' } }, false, 'none'],
])('%j signs in in the browser: %s. Its template needs: %s', (settings, isOAuth, authMode) => {
  const config: FolderSourceConfig = {
    ...{ id: 'a_1', name: 'A', slug: 'a', enabled: true, provider: 'a', type: 'api' },
    ...settings,
  };
  expect([isOAuthSource({ config }), getPackagedSourceAuthMode(config)]).toEqual([isOAuth, authMode]);
});
