import '@zentrove/test-kit/own-home';
import type { McpSdkServerConfigWithInstance } from '@anthropic-ai/claude-agent-sdk';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { InMemoryTransport } from '@modelcontextprotocol/sdk/inMemory.js';
import { expect, test } from 'vitest';
import { SlowServers } from './slow-servers.ts';

const greeting = {
  protocolVersion: '2025-06-18',
  capabilities: { tools: {} },
  serverInfo: { name: 'crm', version: '1' },
};
const endAtCall = `require('node:readline').createInterface(process.stdin).on('line', (line) => {
  const { id, method } = JSON.parse(line);
  if (method === 'tools/call') process.exit();
  if (method === 'initialize') console.log(JSON.stringify({ jsonrpc: '2.0', id, result: ${JSON.stringify(greeting)} }));
})`;
const settings = { command: process.execPath, args: ['-e', endAtCall] };

async function start() {
  const ready: McpSdkServerConfigWithInstance[] = [];
  const servers = new SlowServers(process.env, (_name, server) => ready.push(server));
  servers.start('crm', settings);
  await expect.poll(() => ready).toHaveLength(1);
  expect(servers.replace({ crm: settings })).toEqual({ crm: ready[0] });
  return { servers, server: ready[0]!.instance };
}

test('a call fails when its server ends, and the SDK starts the next one', async () => {
  const { servers, server } = await start();
  const client = new Client({ name: 'agent', version: '1' });
  const [near, far] = InMemoryTransport.createLinkedPair();
  await server.connect(far);
  await client.connect(near);
  await expect(client.callTool({ name: 'find' })).rejects.toThrow('The server has ended');
  expect(servers.replace({ crm: settings })).toEqual({ crm: settings });
});

test('a server does not run on with settings that have changed', async () => {
  const { servers } = await start();
  const changed = { ...settings, env: { REGION: 'eu' } };
  expect(servers.replace({ crm: changed })).toEqual({ crm: changed });
  await servers.end();
});
