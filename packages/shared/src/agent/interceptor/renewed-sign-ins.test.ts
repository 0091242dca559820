import { afterEach, expect, test, vi } from 'vitest';
import { sendSignedIn } from './renewed-sign-ins.ts';

afterEach(() => vi.unstubAllGlobals());

const SCOPE = 'Bearer error="insufficient_scope", scope="mail.write"';

test.each([
  ['tools/call', 401, '', {}, /^The server requires a sign-in for this call\./],
  ['tools/call', 401, '', { authorization: 'Bearer old' }, /^The server no longer accepts/],
  ['tools/call', 403, SCOPE, {}, /^The user's sign-in does not allow this call:/],
  ['tools/call', 403, '', {}, undefined],
  ['initialize', 401, '', {}, undefined],
])(
  'the agent is told why "%s" is refused (%i %s, %j)',
  async (method, status, challenge, headers, reason) => {
    // No host renews the sign-in.
    vi.stubGlobal('process', Object.create(process, { connected: { value: false } }));
    const refusal = new Response('No', { status, headers: { 'www-authenticate': challenge } });
    const body = JSON.stringify({ jsonrpc: '2.0', id: 7, method });
    const answer = await sendSignedIn(async () => refusal, 'https://crm.example/mcp', {
      method: 'POST',
      headers,
      body,
    });
    if (!reason) return expect(answer).toBe(refusal);
    const content = [{ type: 'text', text: expect.stringMatching(reason) }];
    expect(await answer.json()).toEqual({ jsonrpc: '2.0', id: 7, result: { isError: true, content } });
  },
);
