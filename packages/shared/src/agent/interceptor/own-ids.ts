import { randomUUID } from 'node:crypto';
import { isRecord, listRecords } from '@zentrove/core/json/is-record';
import { parseRecord } from '@zentrove/core/json/json-blocks';
import { withBody } from './metadata-stripping.ts';
import { toolMetadataStore } from './tool-metadata-store.ts';

type JsonRecord = Record<string, unknown>;

/** Long ids are random, such as "msg_013Zva2CMHLNnjNjJJKqJ2EF". */
const UNIQUE = /^[\w-]{20,}$/;
const BEGINNING = /"type":\s*"(?:message_start|content_block_start)"/;

/** The ids of all calls that this process has seen. A sub-agent's request does not contain the calls of the others. */
const given = new Set<unknown>();

/**
 * Gives an answer and its calls ids of their own. Some services give all answers the same one, or number the calls of each answer from
 * 0. The SDK would take all answers for one, before all later questions, and the result of a call for that of an earlier one.
 */
export async function giveOwnIds(response: Response, request: unknown): Promise<Response> {
  if (!response.ok || !response.body) return response;
  for (const [, id] of String(request).matchAll(/"id":"([^"]+)"/g)) given.add(id);
  const nameCall = (block: unknown) => {
    if (!isRecord(block) || block.type !== 'tool_use') return;
    // After a restart, only the store knows the calls of earlier sub-agents.
    const isKnown = given.has(block.id) || toolMetadataStore.get(String(block.id));
    if (isKnown) block.id = `${block.id}_${randomUUID().slice(0, 8)}`;
    given.add(block.id);
  };
  const nameAnswer = (message: JsonRecord) => {
    if (typeof message.id === 'string' && !UNIQUE.test(message.id)) message.id = `msg_${randomUUID()}`;
    listRecords(message.content).forEach(nameCall);
  };

  if (!response.headers.get('content-type')?.includes('text/event-stream')) {
    const message = parseRecord(await response.clone().text());
    if (!Array.isArray(message?.content)) return response;
    nameAnswer(message);
    return withBody(response, JSON.stringify(message));
  }
  const correct = (line: string) => {
    const event = BEGINNING.test(line) ? parseRecord(line.replace(/^data:/, '')) : undefined;
    if (!event) return line;
    if (isRecord(event.message)) nameAnswer(event.message);
    nameCall(event.content_block);
    return line.replace(/\{.*\}/s, () => JSON.stringify(event));
  };
  let unfinished = '';
  const lines = new TransformStream<string, string>({
    transform(text, controller) {
      // There are three kinds of line endings. What has arrived of a line is not searched again.
      const whole = text.split(/(?<=[\r\n])/);
      whole[0] = unfinished + whole[0];
      unfinished = /[\r\n]$/.test(text) ? '' : whole.pop()!;
      if (whole.length > 0) controller.enqueue(whole.map(correct).join(''));
    },
    flush: (controller) => controller.enqueue(unfinished),
  });
  const texts = response.body.pipeThrough(new TextDecoderStream()).pipeThrough(lines);
  return withBody(response, texts.pipeThrough(new TextEncoderStream()));
}
