import { type CredentialId, credentialIdToAccount } from '@zentrove/core/credentials/credential-id';
import { beforeEach, expect, test, vi } from 'vitest';
import { createMemoryBackend } from './memory-backend.ts';

const failure = () => Promise.reject(new Error('The disk is gone'));

/** The manager of a program that has just started. */
async function start() {
  vi.resetModules();
  const { getCredentialManager, registerCredentialBackend } = await import('./credential-manager.ts');
  return { credentials: getCredentialManager(), registerCredentialBackend };
}

let { credentials, registerCredentialBackend } = await start();
beforeEach(async () => ({ credentials, registerCredentialBackend } = await start()));

test('without a place to keep them, reading finds no credentials and writing fails', async () => {
  expect(await credentials.getLlmApiKey('work')).toBe(null);
  expect(await credentials.getClaudeOAuthCredentials()).toBe(null);
  expect(await credentials.delete({ type: 'claude_oauth' })).toBe(false);
  await expect(credentials.setLlmApiKey('work', 'secret')).rejects.toThrow(
    'No writable credential backend available',
  );
});

test('a sign-in replaces the whole record of an earlier one; an empty key counts as none', async () => {
  registerCredentialBackend(createMemoryBackend());
  await credentials.setLlmOAuth('work', { accessToken: 'one', refreshToken: 'again', expiresAt: 5 });
  expect(await credentials.getLlmOAuth('work')).toEqual({
    accessToken: 'one',
    refreshToken: 'again',
    expiresAt: 5,
  });
  await credentials.setLlmOAuth('work', { accessToken: 'two' });
  expect(await credentials.getLlmOAuth('work')).toEqual({ accessToken: 'two' });
  expect(await credentials.getLlmOAuth('home')).toBe(null);

  await credentials.setLlmApiKey('work', '');
  expect(await credentials.getLlmApiKey('work')).toBe(null);
});

test('deleting takes the secrets of one connection or of one workspace, and no others', async () => {
  registerCredentialBackend(createMemoryBackend());
  const kept: CredentialId[] = [
    { type: 'llm_oauth', connectionSlug: 'home' },
    { type: 'source_oauth', workspaceId: 'other', sourceId: 'mail' },
  ];
  const deleted: CredentialId[] = [
    { type: 'llm_iam', connectionSlug: 'work' },
    { type: 'llm_api_key', connectionSlug: 'work' },
    { type: 'workspace_oauth', workspaceId: 'notes' },
    { type: 'source_basic', workspaceId: 'notes', sourceId: 'mail' },
  ];
  for (const id of [...kept, ...deleted]) await credentials.set(id, { value: 'secret' });
  await credentials.deleteLlmCredentials('work');
  await credentials.deleteWorkspaceCredentials('notes');
  await credentials.deleteWorkspaceCredentials('');
  expect(await credentials.list()).toEqual(kept);
});

test('the preferred backend is written; one that fails is passed over, but never when it is written', async () => {
  const second = createMemoryBackend('second', 1);
  registerCredentialBackend(second);
  registerCredentialBackend({
    ...createMemoryBackend('first', 2),
    get: failure,
    set: failure,
    delete: failure,
    list: failure,
  });
  await second.set({ type: 'anthropic_api_key' }, { value: 'old' });
  expect(await credentials.getApiKey()).toBe('old');
  expect(await credentials.list()).toEqual([{ type: 'anthropic_api_key' }]);
  await expect(credentials.setLlmApiKey('work', 'secret')).rejects.toThrow('The disk is gone');
  expect(await credentials.delete({ type: 'anthropic_api_key' })).toBe(true);
});

test('a failed preparation fails what waits for it, and the next operation tries again', async () => {
  const isAvailable = vi.fn(failure);
  registerCredentialBackend({ ...createMemoryBackend(), isAvailable });
  const results = await Promise.allSettled([credentials.getApiKey(), credentials.list()]);
  expect(results.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  expect(isAvailable).toHaveBeenCalledOnce();

  isAvailable.mockResolvedValue(true as never);
  expect(await credentials.getApiKey()).toBe(null);
});

test.each<[CredentialId, string]>([
  [{ type: 'claude_oauth' }, 'claude_oauth::global'],
  [{ type: 'llm_api_key', connectionSlug: 'work' }, 'llm_api_key::work'],
  [{ type: 'llm_api_key' }, 'llm_api_key::global'],
  [{ type: 'workspace_oauth', workspaceId: 'w1' }, 'workspace_oauth::w1'],
  [{ type: 'source_bearer', workspaceId: 'w1', sourceId: 'mail' }, 'source_bearer::w1::mail'],
  [{ type: 'source_bearer', workspaceId: 'w1' }, 'source_bearer::global'],
])('%o is stored as %s', (id, account) => {
  expect(credentialIdToAccount(id)).toBe(account);
});
