import type { LlmConnection } from '@zentrove/core/models/llm-connection';
import { ownHome } from '@zentrove/test-kit/own-home';
import { expect, test } from 'vitest';
import { createBackendFromConnection, createConfigFromConnection } from './backend-factory.ts';
import { resolveSessionConnection } from './session-connection.ts';

const connection = (slug: string, changes: Partial<LlmConnection> = {}): LlmConnection => ({
  slug,
  name: slug.toUpperCase(),
  providerType: 'anthropic',
  authType: 'api_key',
  createdAt: 1,
  ...changes,
});

function writeConnections(...llmConnections: LlmConnection[]): void {
  ownHome.write('.zentrove/config.json', JSON.stringify({ workspaces: [], llmConnections }));
}

test.each([
  ['b', 'c', 'b'],
  ['gone', 'c', 'c'],
  ['gone', 'gone', 'a'],
  [undefined, null, 'a'],
])('a session with %s in a workspace with %s uses %s', (session, workspace, expected) => {
  writeConnections(connection('a'), connection('b'), connection('c'));
  expect(resolveSessionConnection(session, workspace)?.slug).toBe(expected);
});

test('without connections a session has none', () => expect(resolveSessionConnection('a', 'b')).toBeNull());

test('no agent is built for a connection that is missing or wrong', () => {
  writeConnections(connection('a', { providerType: 'anthropic_compat', authType: 'oauth' }));
  const config = {
    workspace: { id: 'w', name: 'Work', createdAt: 1, rootPath: ownHome.path },
    session: { id: 's', permissionMode: 'safe' as const },
    onSdkSessionIdUpdate: () => {},
    onPermissionRequest: () => {},
  };
  expect(() => createBackendFromConnection('b', config)).toThrow('LLM connection not found: b');
  expect(() => createBackendFromConnection('a', config)).toThrow(
    "Invalid LLM connection configuration: provider 'anthropic_compat' does not support auth type 'oauth'. Please update the connection settings for 'A'.",
  );
});

test('the model of the connection counts when none is given', () => {
  const from = connection('a', { defaultModel: 'claude-x' });
  expect(createConfigFromConnection(from, { model: '', isHeadless: true })).toEqual({
    model: 'claude-x',
    isHeadless: true,
  });
  expect(createConfigFromConnection(from, { model: 'claude-y' }).model).toBe('claude-y');
});
