import { join } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { InMemoryTransport } from '@modelcontextprotocol/sdk/inMemory.js';
import { ownHome } from '@zentrove/test-kit/own-home';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { findSessionTool } from '../../permissions/session-tools.ts';
import { getSessionPath } from '../../sessions/session-folders.ts';
import {
  getSessionImageModel,
  registerSessionScopedToolCallbacks,
  type SessionScopedToolCallbacks,
  setSessionImageModel,
  unregisterSessionScopedToolCallbacks,
} from './session-registry.ts';
import { cleanupSessionScopedTools, getSessionScopedTools } from './session-tools.ts';

const workspace = join(ownHome.path, 'notes');
const sessionFolder = getSessionPath(workspace, 'today');

beforeEach(() => vi.stubEnv('ZENTROVE_DICTATION_GATEWAY_BASE_URL', 'https://images.example'));
afterEach(() => vi.unstubAllEnvs());

/** Connects to the server as a child process of the agent does. */
async function connect() {
  const { instance } = await getSessionScopedTools('today', workspace);
  const client = new Client({ name: 'agent', version: '1' });
  const [near, far] = InMemoryTransport.createLinkedPair();
  await instance.connect(far);
  await client.connect(near);
  return {
    client,
    async call(name: string, input: object) {
      const { content, isError } = await client.callTool({ name, arguments: { ...input } });
      return { text: JSON.stringify(content), isError };
    },
    [Symbol.asyncDispose]: () => client.close(),
  };
}

test('a session has one server, which reaches the agent that is there now', async () => {
  const plan = ownHome.write('notes/sessions/today/plans/plan.md', '# Plan');
  const submitted: string[] = [];
  const toCallbacks = (agent: string): SessionScopedToolCallbacks => ({
    onPlanSubmitted: (path) => void submitted.push(`${agent}: ${path}`),
    models: {
      getEnvironment: () => ({ ANTHROPIC_API_KEY: undefined, ANTHROPIC_AUTH_TOKEN: undefined }),
      getConnection: () => undefined,
      queryLlm: async ({ prompt }) => ({ text: `${agent}: ${prompt}` }),
    },
  });
  const [first, second] = [toCallbacks('first'), toCallbacks('second')];
  registerSessionScopedToolCallbacks(sessionFolder, first);
  {
    await using agent = await connect();
    const { tools } = await agent.client.listTools();
    expect(tools.map(({ name }) => name)).toEqual([
      ...['SubmitPlan', 'config_validate', 'skill_validate', 'mermaid_validate', 'source_test'],
      ...['source_oauth_trigger', 'source_google_oauth_trigger', 'source_slack_oauth_trigger'],
      ...['source_microsoft_oauth_trigger', 'source_shopify_oauth_trigger', 'source_qbo_oauth_trigger'],
      ...['source_xero_oauth_trigger', 'source_credential_prompt', 'draft_message', 'transform_data'],
      ...['generate_image', 'edit_image', 'call_llm'],
    ]);
    await agent.call('SubmitPlan', { planPath: plan });
  }
  registerSessionScopedToolCallbacks(sessionFolder, second);
  // The earlier agent ends only now.
  unregisterSessionScopedToolCallbacks(sessionFolder, first);
  await using agent = await connect();
  expect(await agent.call('SubmitPlan', { planPath: plan })).not.toHaveProperty('isError', true);
  expect(submitted).toEqual([`first: ${plan}`, `second: ${plan}`]);
  expect((await agent.call('call_llm', { prompt: 'Hi' })).text).toContain('second: Hi');

  unregisterSessionScopedToolCallbacks(sessionFolder);
  expect(await agent.call('SubmitPlan', { planPath: plan })).not.toHaveProperty('isError', true);
  expect(submitted).toHaveLength(2);
  ownHome.write('notes/sources/crm/config.json', { slug: 'crm', name: 'CRM', type: 'api', provider: 'crm' });
  const form = { sourceSlug: 'crm', mode: 'bearer' };
  expect((await agent.call('source_credential_prompt', form)).text).toContain(
    'Credential input handler unavailable',
  );
  for (const [name, input] of [
    ['generate_image', { prompt: 'Cat', num_images: 5 }],
    ['config_validate', { target: 'everything' }],
  ] as const) {
    expect(await agent.call(name, input)).toMatchObject({
      isError: true,
      text: expect.stringContaining('Invalid'),
    });
  }
});

test('without a service for images, the agent has no tools for them', async () => {
  vi.stubEnv('ZENTROVE_DICTATION_GATEWAY_BASE_URL', '');
  cleanupSessionScopedTools(sessionFolder);
  await using agent = await connect();
  const { tools } = await agent.client.listTools();
  expect(tools.map(({ name }) => name)).not.toContain('generate_image');
  expect(tools.map(({ name }) => name)).not.toContain('edit_image');
});

test('the agent knows what becomes of its turn when a tool asks the user', async () => {
  await using agent = await connect();
  const { tools } = await agent.client.listTools();
  const asking = tools.filter(({ name }) => findSessionTool(`mcp__session__${name}`)?.asksUser);
  expect(asking).not.toEqual([]);
  for (const { name, description } of asking) {
    expect(description, name).toMatch(/\*\*IMPORTANT:\*\* [^]*\b(?:paused|blocks|turn ends)\b/);
  }
});

test('sessions of the same id in copied workspaces share nothing', async () => {
  const copy = join(ownHome.path, 'copy');
  const server = await getSessionScopedTools('today', workspace);
  const other = await getSessionScopedTools('today', copy);
  setSessionImageModel(sessionFolder, 'flux-dev');
  expect(await getSessionScopedTools('today', workspace)).toBe(server);
  expect(other).not.toBe(server);
  expect(getSessionImageModel(getSessionPath(copy, 'today'))).toBeUndefined();
  cleanupSessionScopedTools(sessionFolder);
  expect(getSessionImageModel(sessionFolder)).toBeUndefined();
  expect(await getSessionScopedTools('today', workspace)).not.toBe(server);
  expect(await getSessionScopedTools('today', copy)).toBe(other);

  // An app that stays open for months does not keep those of all its sessions.
  for (let day = 1; day <= 20; day++) await getSessionScopedTools(`day-${day}`, workspace);
  expect(await getSessionScopedTools('today', copy)).not.toBe(other);
});
