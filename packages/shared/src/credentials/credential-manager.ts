import { type CredentialId, LLM_CREDENTIAL_TYPES } from '@zentrove/core/credentials/credential-id';
import { debug } from '@zentrove/core/logging/debug';
import type { CredentialBackend, CredentialFilter, StoredCredential } from './credential-backend.ts';

export interface ClaudeOAuthCredentials {
  accessToken: string;
  refreshToken?: string;
  expiresAt?: number;
  source?: string;
}

export interface LlmOAuthCredentials {
  accessToken: string;
  refreshToken?: string;
  expiresAt?: number;
  idToken?: string;
}

/** Where credentials can be kept. They are asked for on the first use of a credential manager. */
const knownBackends: CredentialBackend[] = [];

export function registerCredentialBackend(backend: CredentialBackend): void {
  knownBackends.push(backend);
}

let credentialManager: CredentialManager | undefined;

export function getCredentialManager(): CredentialManager {
  credentialManager ??= new CredentialManager();
  return credentialManager;
}

/**
 * The one way to the secrets. Reading and deleting go on when a backend fails; a failed write reaches the caller, who
 * would lose a secret otherwise.
 */
export class CredentialManager {
  #backends: Promise<CredentialBackend[]> | undefined;

  async get(id: CredentialId): Promise<StoredCredential | null> {
    for (const backend of await this.#prepareBackends()) {
      const credential = await attempt(`reading from ${backend.name}`, () => backend.get(id));
      if (credential) return credential;
    }
    return null;
  }

  async set(id: CredentialId, credential: StoredCredential): Promise<void> {
    const [backend] = await this.#prepareBackends();
    if (!backend) throw new Error('No writable credential backend available');
    await backend.set(id, credential);
  }

  /** Tells whether there was something to remove. */
  async delete(id: CredentialId): Promise<boolean> {
    let isDeleted = false;
    for (const backend of await this.#prepareBackends()) {
      if (await attempt(`deleting from ${backend.name}`, () => backend.delete(id))) isDeleted = true;
    }
    return isDeleted;
  }

  async list(filter: CredentialFilter = {}): Promise<CredentialId[]> {
    // A workspace that was registered by hand may lack an id. Removing it must not take all secrets along.
    if ('workspaceId' in filter && !filter.workspaceId) return [];
    const ids = new Map<string, CredentialId>();
    for (const backend of await this.#prepareBackends()) {
      const listed = await attempt(`listing from ${backend.name}`, () => backend.list(filter));
      for (const id of listed ?? []) ids.set(JSON.stringify(id), id);
    }
    return [...ids.values()];
  }

  async getApiKey(): Promise<string | null> {
    return (await this.get({ type: 'anthropic_api_key' }))?.value || null;
  }

  async getClaudeOAuthCredentials(): Promise<ClaudeOAuthCredentials | null> {
    const credential = await this.get({ type: 'claude_oauth' });
    if (!credential) return null;
    const { value: accessToken, refreshToken, expiresAt, source } = credential;
    return { accessToken, refreshToken, expiresAt, source };
  }

  async getLlmApiKey(connectionSlug: string): Promise<string | null> {
    return (await this.get({ type: 'llm_api_key', connectionSlug }))?.value || null;
  }

  async setLlmApiKey(connectionSlug: string, value: string): Promise<void> {
    await this.set({ type: 'llm_api_key', connectionSlug }, { value });
  }

  async getLlmOAuth(connectionSlug: string): Promise<LlmOAuthCredentials | null> {
    const credential = await this.get({ type: 'llm_oauth', connectionSlug });
    if (!credential) return null;
    const { value: accessToken, refreshToken, expiresAt, idToken } = credential;
    return { accessToken, refreshToken, expiresAt, idToken };
  }

  async setLlmOAuth(connectionSlug: string, credentials: LlmOAuthCredentials): Promise<void> {
    const { accessToken: value, refreshToken, expiresAt, idToken } = credentials;
    await this.set({ type: 'llm_oauth', connectionSlug }, { value, refreshToken, expiresAt, idToken });
  }

  async deleteLlmCredentials(connectionSlug: string): Promise<void> {
    for (const type of LLM_CREDENTIAL_TYPES) await this.delete({ type, connectionSlug });
  }

  /** Deletes the secrets of a workspace and of all its sources. */
  async deleteWorkspaceCredentials(workspaceId: string): Promise<void> {
    for (const id of await this.list({ workspaceId })) await this.delete(id);
  }

  /** Operations that begin together share one attempt. After a failed one the next operation tries again. */
  #prepareBackends(): Promise<CredentialBackend[]> {
    this.#backends ??= findAvailableBackends().catch((error: unknown) => {
      this.#backends = undefined;
      throw error;
    });
    return this.#backends;
  }
}

async function findAvailableBackends(): Promise<CredentialBackend[]> {
  const available = [];
  for (const backend of knownBackends) {
    if (await backend.isAvailable()) available.push(backend);
  }
  return available.toSorted((one, other) => other.priority - one.priority);
}

async function attempt<Result>(action: string, run: () => Promise<Result>): Promise<Result | null> {
  try {
    return await run();
  } catch (error) {
    debug(`[CredentialManager] Error ${action}: ${String(error)}`);
    return null;
  }
}
