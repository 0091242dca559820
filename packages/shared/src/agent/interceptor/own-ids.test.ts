import { listRecords } from '@zentrove/core/json/is-record';
import { expect, test } from 'vitest';
import { giveOwnIds } from './own-ids.ts';
import { toolMetadataStore } from './tool-metadata-store.ts';

const call = (id: string) => ({ type: 'tool_use', id, name: 'Bash', input: {} });
const request = JSON.stringify({ messages: [{ role: 'assistant', content: [call('call_0')] }] });

const toStream = (pieces: Uint8Array[]) =>
  new ReadableStream({
    start(controller) {
      for (const piece of pieces) controller.enqueue(piece);
      controller.close();
    },
  });

/** Returns the ids of an answer and its calls, as a whole message or as a stream in small pieces. */
async function name(isStream: boolean, id = '', ...calls: string[]) {
  const message = { id, type: 'message', content: calls.map(call) };
  if (!isStream) {
    const whole = await (await giveOwnIds(Response.json(message), request)).json();
    return [whole.id, ...listRecords(whole.content).map((one) => one.id)];
  }
  const events = [
    { type: 'message_start', message: { ...message, content: [] } },
    ...calls.map((one, index) => ({ type: 'content_block_start', index, content_block: call(one) })),
    { type: 'content_block_delta', index: 0, delta: { text: 'Größe 📁 "type":"message_start"' } },
  ];
  const bytes = Buffer.from(
    events.map((event) => `event: ${event.type}\r\ndata: ${JSON.stringify(event)}\r\n\r\n`).join(''),
  );
  const pieces = Array.from({ length: Math.ceil(bytes.length / 7) }, (_, at) =>
    bytes.subarray(at * 7, at * 7 + 7),
  );
  const headers = { 'content-type': 'text/event-stream' };
  const stream = new Response(toStream(pieces), { headers });
  const read = (await (await giveOwnIds(stream, request)).text()).split('\r\n\r\n').slice(0, -1);
  const [start, ...blocks] = read.map((event) => JSON.parse(event.slice(event.indexOf('{'))));
  expect(blocks.pop()).toEqual(events.at(-1));
  return [start.message.id, ...blocks.map((block) => block.content_block.id)];
}

test.each([false, true])('repeated ids become unique, and all others stay (stream: %s)', async (isStream) => {
  const own = ['msg_013Zva2CMHLNnjNjJJKqJ2EF', `toolu_1${isStream}`, `toolu_2${isStream}`];
  expect(await name(isStream, ...own)).toEqual(own);
  // The second one is for a sub-agent: its request does not contain the calls of the first.
  const answers = [1, 2].map(() => name(isStream, 'msg_1', 'call_0', 'call_1', 'call_1'));
  const ids = (await Promise.all(answers)).flat();
  expect(new Set(ids).size).toBe(ids.length);
  expect(ids).not.toContain('msg_1');
  expect(ids).not.toContain('call_0');
  // As after a restart.
  toolMetadataStore.set(`call_2${isStream}`, { intent: 'Look', timestamp: 1 });
  expect(await name(isStream, 'msg_1', `call_2${isStream}`)).not.toContain(`call_2${isStream}`);
});

test('after a restart, no call of a sub-agent gets the id of an earlier call in the chat', async () => {
  const history = JSON.stringify({ messages: [{ role: 'assistant', content: [call('call_9')] }] });
  await giveOwnIds(Response.json({ content: [] }), history);
  const answer = await giveOwnIds(Response.json({ content: [call('call_9')] }), '{"messages":[]}');
  expect((await answer.json()).content[0].id).not.toBe('call_9');
});
