import { parseRecord } from '@zentrove/core/json/json-blocks';

/** Returns a request's message if it calls a tool of a server. The arguments of another one may contain the same words. */
export function readToolCall(body: unknown): Record<string, unknown> | undefined {
  if (typeof body !== 'string' || !/"method":\s*"tools\/call"/.test(body)) return undefined;
  const message = parseRecord(body);
  return message?.method === 'tools/call' ? message : undefined;
}
