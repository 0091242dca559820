import { createHash } from 'node:crypto';
import { isRecord } from '@zentrove/core/json/is-record';
import type { Asked, AskedContent } from './messages-api.ts';

type Reasons = Generator<string>;

const RULES = [
  refuseHalfCharacters,
  refuseTools,
  refuseMarks,
  refuseThinking,
  refuseMessages,
  refuseLostResults,
] satisfies ((asked: Asked, body: string) => Reasons)[];

/**
 * Returns why the real service refuses a request, in its own words. Such a request ends a chat for good, because each later one
 * repeats its messages.
 */
export function findRefusal(asked: Asked, body = JSON.stringify(asked)): string | undefined {
  for (const refuse of RULES) {
    for (const reason of refuse(asked, body)) return reason;
  }
  return undefined;
}

/** The service signs each thought, and refuses one that was changed. */
export function sign(thought: string): string {
  return createHash('sha256').update(thought).digest('base64');
}

function* refuseHalfCharacters(asked: Asked, body: string): Reasons {
  // Half of a character can only be sent as an escape sequence, which is rare. So long chats are hardly ever searched.
  if (body.includes('\\ud') && hasHalfCharacter(asked)) {
    yield 'The request body is not valid JSON: no low surrogate in string';
  }
}

function hasHalfCharacter(value: unknown): boolean {
  if (typeof value === 'string') return !value.isWellFormed();
  return typeof value === 'object' && value !== null && Object.values(value).some(hasHalfCharacter);
}

function* refuseTools({ tools = [] }: Asked): Reasons {
  if (hasDoubles(tools.map(({ name }) => name))) yield 'tools: Tool names must be unique.';
  for (const [index, { name, type = 'custom', input_schema: schema }] of tools.entries()) {
    if (type !== 'custom') continue;
    const at = `tools.${index}.custom`;
    if (!/^[\w-]{1,128}$/.test(name)) {
      yield `${at}.name: String should match pattern '^[a-zA-Z0-9_-]{1,128}$'`;
    }
    if (schema?.type !== 'object') yield `${at}.input_schema.type: Input should be 'object'`;
    if (schema?.anyOf || schema?.oneOf || schema?.allOf) {
      yield `${at}.input_schema: input_schema does not support oneOf, allOf, or anyOf at the top level`;
    }
    if (!Object.keys(schema?.properties ?? {}).every((key) => /^[\w.-]{1,64}$/.test(key))) {
      yield `${at}.input_schema.properties: Property keys should match pattern '^[a-zA-Z0-9_.-]{1,64}$'`;
    }
  }
}

function* refuseMarks({ system, tools = [], messages = [] }: Asked): Reasons {
  const blocks = [system, ...messages.map(({ content }) => content)].flatMap(blocksOf).flatMap(withInner);
  const { length } = [...tools, ...blocks].filter((one) => 'cache_control' in one);
  if (length > 4) yield `A maximum of 4 blocks with cache_control may be provided. Found ${length}.`;
}

function* refuseThinking({
  model = '',
  thinking,
  temperature,
  max_tokens: limit = Infinity,
}: Asked): Reasons {
  // From version 4.7 on, models decide themselves how long they think.
  const isNew = /^claude-[a-z]+-(?:4-[789]|5)/.test(model);
  if (isNew && temperature !== undefined) yield '`temperature` is deprecated for this model.';
  if (thinking?.type !== 'enabled') return;
  if (isNew) yield '"thinking.type.enabled" is not supported for this model.';
  if (temperature !== undefined && temperature !== 1) {
    yield '`temperature` may only be set to 1 when thinking is enabled.';
  }
  if (Number(thinking.budget_tokens) >= limit) {
    yield '`max_tokens` must be greater than `thinking.budget_tokens`.';
  }
}

function* refuseMessages({ system, messages = [], tools = [] }: Asked): Reasons {
  if (blocksOf(system).some(isBlank)) yield 'system: text content blocks must contain non-whitespace text';
  if (messages.length === 0) yield 'messages: at least one message is required';
  const names = new Set<unknown>(tools.map(({ name }) => name));
  for (const [index, { content }] of messages.entries()) {
    const blocks = blocksOf(content);
    if (blocks.length === 0) yield `messages.${index}: all messages must have non-empty content`;
    if (blocks.flatMap(withInner).some(isBlank)) {
      yield `messages.${index}: text content blocks must contain non-whitespace text`;
    }
    if (blocks.at(-1)?.type === 'thinking') {
      yield `messages.${index}: The final block in an assistant message cannot be \`thinking\`.`;
    }
    for (const [place, block] of blocks.entries()) {
      const at = `messages.${index}.content.${place}`;
      if (block.type === 'thinking') yield* refuseThought(block, at);
      if (block.type === 'tool_use') yield* refuseCall(block, at);
      for (const one of withInner(block)) {
        if (one.type === 'image') yield* refusePicture(one, at);
        if (one.type === 'tool_reference' && !names.has(one.tool_name)) {
          yield `${at}: Tool reference '${one.tool_name}' not found in available tools`;
        }
      }
    }
  }
}

function* refuseThought({ thinking, signature, cache_control: mark }: AskedContent, at: string): Reasons {
  if (mark) yield `${at}.thinking.cache_control: Extra inputs are not permitted`;
  if (!signature) yield `${at}.thinking.signature: Field required`;
  if (signature !== sign(String(thinking))) yield `${at}: Invalid \`signature\` in \`thinking\` block`;
}

function* refuseCall({ id, name, input }: AskedContent, at: string): Reasons {
  for (const [key, value] of Object.entries({ id, name })) {
    if (/^[\w-]+$/.test(String(value))) continue;
    yield `${at}.tool_use.${key}: String should match pattern '^[a-zA-Z0-9_-]+$'`;
  }
  if (!isRecord(input)) yield `${at}.tool_use.input: Input should be a valid dictionary`;
}

/** The beginnings of pictures in base64. */
const PICTURES = { iVBORw0KGgo: 'image/png', '/9j/': 'image/jpeg', R0lGOD: 'image/gif', UklGR: 'image/webp' };

function* refusePicture({ source }: AskedContent, at: string): Reasons {
  const { data, media_type: claimed } = source as Record<string, string>;
  if (data === undefined) return;
  const [, type] = Object.entries(PICTURES).find(([beginning]) => data.startsWith(beginning)) ?? [];
  if (!type) yield `${at}.image.source.base64.data: Could not process image`;
  else if (type !== claimed) {
    yield `${at}.image.source.base64: The image was specified using the ${claimed} media type, but the image appears to be a ${type} image`;
  }
}

function* refuseLostResults({ messages = [] }: Asked): Reasons {
  const turns = joinByRole(messages);
  const calls = turns.map(({ blocks }) =>
    blocks.flatMap(({ type, id }) => (type === 'tool_use' ? [id] : [])),
  );
  const results = turns.map(({ blocks }) =>
    blocks.flatMap(({ type, tool_use_id: id }) => (type === 'tool_result' ? [id] : [])),
  );
  if (hasDoubles(calls.flat())) yield 'messages: `tool_use` ids must be unique';
  for (const [place, { last }] of turns.entries()) {
    const lost = calls[place]?.filter((id) => !results[place + 1]?.includes(id)) ?? [];
    if (lost.length > 0) {
      yield `messages.${last}: \`tool_use\` ids were found without \`tool_result\` blocks immediately after: ${lost.join(', ')}. Each \`tool_use\` block must have a corresponding \`tool_result\` block in the next message.`;
    }
    const unasked = results[place]?.filter((id) => !calls[place - 1]?.includes(id)) ?? [];
    if (unasked.length > 0) {
      yield `messages.${last}: unexpected \`tool_use_id\` found in \`tool_result\` blocks: ${unasked.join(', ')}. Each \`tool_result\` block must have a corresponding \`tool_use\` block in the previous message.`;
    }
    if (hasDoubles(results[place])) {
      yield `messages.${last}: each tool_use must have a single result. Found multiple \`tool_result\` blocks`;
    }
  }
}

/** The service treats adjacent messages of the same role as one. */
function joinByRole(messages: NonNullable<Asked['messages']>) {
  const turns: { role: string; last: number; blocks: AskedContent[] }[] = [];
  for (const [index, { role, content }] of messages.entries()) {
    const turn = turns.at(-1);
    if (turn?.role === role) {
      turn.last = index;
      turn.blocks.push(...blocksOf(content));
    } else turns.push({ role, last: index, blocks: [...blocksOf(content)] });
  }
  return turns;
}

function blocksOf(content: string | AskedContent[] = []): AskedContent[] {
  return typeof content === 'string' ? [{ type: 'text', text: content }] : content;
}

/** A block, and what it contains as the result of a tool. */
function withInner(block: AskedContent): AskedContent[] {
  return Array.isArray(block.content) ? [block, ...block.content] : [block];
}

const isBlank = ({ type, text }: AskedContent) => type === 'text' && !text?.trim();
const hasDoubles = (names: unknown[] = []) => new Set(names).size < names.length;
