import type { LlmConnection } from './llm-connection-schema.ts';

/** The headers in which services look for a key. */
export type KeyHeader = 'x-api-key' | 'authorization';

/** The names are those of the API's client, which leaves out the header of what is null. */
export interface SentKey {
  apiKey: string | null;
  authToken: string | null;
}

/**
 * Says in which headers a key is sent. The provider's own endpoint wants it in the one; another service may want it in
 * either, and gets it in both, unless it is known to refuse that.
 */
export function sendKey(
  key: string,
  { baseUrl, keyHeader }: Pick<LlmConnection, 'baseUrl' | 'keyHeader'>,
): SentKey {
  const header = baseUrl ? keyHeader : 'x-api-key';
  return {
    apiKey: header === 'authorization' ? null : key,
    authToken: header === 'x-api-key' ? null : key,
  };
}
