import { expect, test } from 'vitest';
import { getSourcesNeedingAuth } from './source-authentication.ts';
import type { LoadedSource } from './source.ts';

const mcp = { authType: 'oauth' };
const api = { authType: 'bearer' };

test.each([
  [{ type: 'mcp', mcp }, true],
  [{ type: 'mcp', mcp, isAuthenticated: true }, false],
  [{ type: 'mcp', mcp, enabled: false }, false],
  [{ type: 'mcp', mcp: { ...mcp, transport: 'stdio' } }, false],
  [{ type: 'mcp', mcp: { transport: 'stdio' }, connectionStatus: 'needs_auth' }, true],
  [{ type: 'api', api }, true],
  [{ type: 'api', api: { authType: 'none' } }, false],
  [{ type: 'local', api }, false],
])('%j waits for its user: %s', (settings, expected) => {
  const source = { config: { enabled: true, ...settings } } as unknown as LoadedSource;
  expect(getSourcesNeedingAuth([source])).toEqual(expected ? [source] : []);
});
