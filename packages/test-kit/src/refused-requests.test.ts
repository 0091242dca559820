import { expect, test } from 'vitest';
import type { Asked } from './messages-api.ts';
import { findRefusal, sign } from './refused-requests.ts';

const user = (...content: object[]) => ({ role: 'user', content });
const model = (...content: object[]) => ({ role: 'assistant', content });
const say = (text: string, more?: object) => ({ type: 'text', text, ...more });
const think = (thinking: string, signature = sign(thinking)) => ({ type: 'thinking', thinking, signature });
const call = (id: string, input: unknown = {}, name = 'Look') => ({ type: 'tool_use', id, name, input });
const result = (id: string, ...content: object[]) => ({ type: 'tool_result', tool_use_id: id, content });
const picture = (media_type: string, data: string) => ({
  type: 'image',
  source: { type: 'base64', media_type, data },
});
const tool = (name: string, schema: object = {}) => ({ name, input_schema: { type: 'object', ...schema } });
const find = (request: object) => findRefusal(request as Asked);

const marked = { cache_control: { type: 'ephemeral' } };
const hello = user(say('Hello'));

test('a conversation with everything that is allowed is accepted', () => {
  const messages = [
    user(say('Look \\ud83d 👍', marked)),
    model(think('Hm'), call('a'), call('b')),
    user(result('a', picture('image/png', 'iVBORw0KGgoAAAA')), result('b')),
    user(say('And now?', marked)),
  ];
  const tools = [tool('Look', { properties: { 'a.b-c': {} } }), { name: 'web', type: 'web_search_20250305' }];
  expect(find({ system: [say('You help.', marked)], tools, messages })).toBeUndefined();
});

test.each<[reason: string, messages: object[]]>([
  ['`tool_use` ids were found without `tool_result` blocks', [hello, model(call('a')), hello]],
  ['`tool_use` ids were found without `tool_result` blocks', [hello, model(call('a'))]],
  ['unexpected `tool_use_id` found in `tool_result` blocks: b', [hello, model(say('Hi')), user(result('b'))]],
  ['each tool_use must have a single result', [model(call('a')), user(result('a')), user(result('a'))]],
  ['ids must be unique', [model(call('a')), user(result('a')), model(call('a')), user(result('a'))]],
  ['tool_use.input: Input should be a valid dictionary', [model(call('a', 'ls')), user(result('a'))]],
  ['tool_use.id: String should match pattern', [model(call('a:1')), user(result('a:1'))]],
  ['tool_use.name: String should match pattern', [model(call('a', {}, 'my.look')), user(result('a'))]],
  ['text content blocks must contain non-whitespace text', [user(say(' \n'))]],
  ['text content blocks must contain non-whitespace text', [model(call('a')), user(result('a', say('')))]],
  ['all messages must have non-empty content', [hello, model(), hello]],
  ['at least one message is required', []],
  ['no low surrogate in string', [user(say('👍'.slice(0, 1)))]],
  ['A maximum of 4 blocks with cache_control', [user(...Array.from('12345', (text) => say(text, marked)))]],
  ['cache_control: Extra inputs are not permitted', [model({ ...think('Hm'), ...marked }, say('Hi')), hello]],
  ['signature: Field required', [hello, model(think('Hm', ''), say('Hi')), hello]],
  ['Invalid `signature` in `thinking` block', [hello, model(think('Hm', sign('Oh')), say('Hi')), hello]],
  ['cannot be `thinking`', [hello, model(think('Hm')), hello]],
  ['appears to be a image/png image', [user(picture('image/jpeg', 'iVBORw0KGgoAAAA'))]],
  ['Could not process image', [user(picture('image/png', btoa('<svg>')))]],
  ["Tool reference 'Gone' not found", [user({ type: 'tool_reference', tool_name: 'Gone' })]],
])('%s', (reason, messages) => {
  expect(find({ messages })).toContain(reason);
});

test.each<[reason: string, asked: object]>([
  ['Tool names must be unique', { tools: [tool('Look'), tool('Look')] }],
  ['tools.1.custom.name: String should match pattern', { tools: [tool('Look'), tool('Schau nach')] }],
  ["input_schema.type: Input should be 'object'", { tools: [{ name: 'Look', input_schema: {} }] }],
  ['does not support oneOf, allOf, or anyOf at the top', { tools: [tool('Look', { anyOf: [{}] })] }],
  ['Property keys should match pattern', { tools: [tool('Look', { properties: { 'due date': {} } })] }],
  ['`max_tokens` must be greater', { max_tokens: 2000, thinking: { type: 'enabled', budget_tokens: 2000 } }],
  ['`temperature` may only be set to 1', { temperature: 0, thinking: { type: 'enabled' } }],
  ['is deprecated for this model', { model: 'claude-opus-4-7', temperature: 1 }],
  ['is not supported for this model', { model: 'claude-sonnet-5', thinking: { type: 'enabled' } }],
])('%s', (reason, asked) => {
  expect(find({ messages: [hello], ...asked })).toContain(reason);
});
