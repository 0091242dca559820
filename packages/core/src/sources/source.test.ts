import { expect, test } from 'vitest';
import type { FolderSourceConfig } from './source-config.ts';
import { isSourceUsable } from './source.ts';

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
