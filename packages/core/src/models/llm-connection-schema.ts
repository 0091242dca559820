import { z } from 'zod';
import type { KeyHeader } from './key-header.ts';
import type { ConnectionModel } from './models.ts';

/** Asks for the id alone: the rest of a model's record only describes it. */
const ConnectionModelSchema: z.ZodType<ConnectionModel> = z.union(
  [z.string(), z.object({ id: z.string() })],
  'Invalid input: expected a text, or an object with a text "id"',
);

/** A model setting that was taken from a connection is stored as null. */
export const LlmConnectionSchema = z.object({
  slug: z.string().min(1),
  name: z.string().min(1),
  providerType: z.enum(['anthropic', 'anthropic_compat']),
  authType: z.enum(['api_key', 'api_key_with_endpoint', 'oauth', 'bearer_token', 'environment', 'none']),
  /** Absent for the provider's own endpoint. Older versions have stored null for it. */
  baseUrl: z.string().nullish(),
  models: z.array(ConnectionModelSchema).nullish(),
  defaultModel: z.string().nullish(),
  createdAt: z.number(),
});

/** A named way to reach a model. Its secrets are kept by the credential manager, under its slug. */
export interface LlmConnection extends z.infer<typeof LlmConnectionSchema> {
  /** When the connection last passed a test. Not checked: a wrong one does no harm. */
  lastUsedAt?: number | null;
  /** The only header in which the service takes the key. Absent where it may stand in both. */
  keyHeader?: KeyHeader | null;
}

/** The protocol of an endpoint: the Anthropic API itself, or another service that speaks it. */
export type LlmProviderType = LlmConnection['providerType'];
export type LlmAuthType = LlmConnection['authType'];
