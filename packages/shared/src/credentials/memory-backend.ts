import { type CredentialId, credentialIdToAccount } from '@zentrove/core/credentials/credential-id';
import type { CredentialBackend, StoredCredential } from './credential-backend.ts';

/** Keeps credentials for as long as the program runs, as tests need it. */
export function createMemoryBackend(name = 'memory', priority = 1): CredentialBackend {
  const entries = new Map<string, { id: CredentialId; credential: StoredCredential }>();
  return {
    name,
    priority,
    isAvailable: async () => true,
    get: async (id) => entries.get(credentialIdToAccount(id))?.credential ?? null,
    set: async (id, credential) => void entries.set(credentialIdToAccount(id), { id, credential }),
    delete: async (id) => entries.delete(credentialIdToAccount(id)),
    list: async ({ type, workspaceId }) =>
      [...entries.values()]
        .map(({ id }) => id)
        .filter((id) => (!type || id.type === type) && (!workspaceId || id.workspaceId === workspaceId)),
  };
}
