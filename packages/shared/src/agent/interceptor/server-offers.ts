import { isRecord } from '@zentrove/core/json/is-record';

type Description = Parameters<typeof fetch>[1];

/**
 * The SDK offers each server the session's folder as a "root". Servers for files take that in the place of the folders that they were
 * started with, and others need not know how it is called. It also offers to ask the user, whom nobody shows the question, and
 * would say that he has declined. Local servers do not hear of either (`claude/server-folder.ts`).
 */
export function withoutOffers(description: Description): Description {
  const { body } = description ?? {};
  if (typeof body !== 'string' || !/"method":\s*"initialize"/.test(body)) return description;
  const message: unknown = JSON.parse(body);
  if (!isRecord(message) || !isRecord(message.params) || !isRecord(message.params.capabilities)) {
    return description;
  }
  const { roots: _roots, elicitation: _elicitation, ...capabilities } = message.params.capabilities;
  return {
    ...description,
    body: JSON.stringify({ ...message, params: { ...message.params, capabilities } }),
  };
}
