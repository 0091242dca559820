import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { getSourceCredentialManager } from '@zentrove/shared/sources/credentials/source-credential-manager';
import { TokenRefreshManager } from '@zentrove/shared/sources/credentials/token-refresh-manager';
import { loadSource, saveSourceConfig } from '@zentrove/shared/sources/source-store';
import { ownHome } from '@zentrove/test-kit/own-home';
import { expect, test } from 'vitest';
import { connectSources } from './source-connection.ts';

test('a server that is always slow comes back after it was left out', async () => {
  const slow = createServer((_request, response) => void pause(1500).then(() => response.end())).listen(0);
  await once(slow, 'listening');
  const url = `http://127.0.0.1:${(slow.address() as AddressInfo).port}/mcp`;
  ownHome.write('notes/config.json', {
    id: 'notes',
    name: 'Notes',
    slug: 'notes',
    createdAt: 1,
    updatedAt: 1,
  });
  saveSourceConfig(`${ownHome.path}/notes`, {
    ...{ id: 'mail_1', name: 'Mail', slug: 'mail', enabled: true, provider: 'mail', type: 'mcp' },
    mcp: { url, authType: 'none' },
  });
  const sources = [loadSource(`${ownHome.path}/notes`, 'mail')!];
  const tokenRefreshManager = new TokenRefreshManager(getSourceCredentialManager());
  const connect = (known: Record<string, string>) =>
    connectSources(sources, { tokenRefreshManager }, known, () => {});

  const { mcpServers, obstacles } = await connect({ mail: 'it does not answer' });
  expect([mcpServers, { ...obstacles }]).toEqual([{}, { mail: 'it does not answer' }]);
  await expect.poll(() => obstacles).toEqual({});
  expect(await connect(obstacles)).toMatchObject({ mcpServers: { mail: { url } }, obstacles: {} });
  slow.closeAllConnections();
  slow.close();
});
