import type { SDKMessage } from '@anthropic-ai/claude-agent-sdk';
import type { AgentEvent } from '@zentrove/core/agent/agent-event';
import { afterEach, expect, test, vi } from 'vitest';
import { ClaudeEventAdapter } from './claude-event-adapter.ts';

// Messages as the SDK has sent them, without the fields that nobody reads.
const stream = (event: object) => ({ type: 'stream_event', parent_tool_use_id: null, event });
const start = (id: string) => stream({ type: 'message_start', message: { id } });
const delta = (text: string) => stream({ type: 'content_block_delta', delta: { type: 'text_delta', text } });
const callStart = (id: string, name: string) =>
  stream({ type: 'content_block_start', content_block: { type: 'tool_use', id, name, input: {} } });
const end = (stop_reason: string) => stream({ type: 'message_delta', delta: { stop_reason } });
const assistant = (block: object, fields: object = {}) => ({
  type: 'assistant',
  parent_tool_use_id: null,
  message: { content: [block], usage: { input_tokens: 10, cache_read_input_tokens: 90 } },
  ...fields,
});
const text = (value: string) => ({ type: 'text', text: value });
const call = (id: string, name: string, input: object) => ({ type: 'tool_use', id, name, input });
const toolResult = (tool_use_id: string, content: unknown, fields: object = {}) => ({
  type: 'user',
  parent_tool_use_id: null,
  message: { content: [{ type: 'tool_result', tool_use_id, content }] },
  ...fields,
});
const result = (fields: object = {}) => ({
  type: 'result',
  subtype: 'success',
  usage: { input_tokens: 20, output_tokens: 7, cache_read_input_tokens: 0, cache_creation_input_tokens: 0 },
  total_cost_usd: 0.5,
  modelUsage: { 'claude-opus-4-6': { contextWindow: 200_000 } },
  ...fields,
});

const turns: { name: string; messages: object[]; events: string[] }[] = [
  {
    name: 'an answer arrives word by word and then as a whole',
    messages: [start('a'), delta('Hel'), delta('lo'), assistant(text('Hello')), end('end_turn'), result()],
    events: ['a: Hel…', 'a: lo…', 'a answers: Hello', 'complete'],
  },
  {
    name: 'commentary of several blocks comes before its call, which is told again with its input',
    messages: [
      start('a'),
      assistant(text('Let me ')),
      assistant(text('see.')),
      callStart('1', 'Bash'),
      assistant(call('1', 'Bash', { command: 'ls', description: 'List files' })),
      end('tool_use'),
      toolResult('1', 'notes.md'),
      start('b'),
      assistant(text('One file.')),
      end('end_turn'),
      result(),
    ],
    events: [
      'a says: Let me see.',
      'a calls Bash {}',
      'a calls Bash {"command":"ls","description":"List files"} to List files',
      'a got from Bash: notes.md',
      'b answers: One file.',
      'complete',
    ],
  },
  {
    name: 'the calls of a sub-agent belong to the call that has started it',
    messages: [
      start('a'),
      callStart('1', 'Agent'),
      assistant(call('2', 'Read', { file_path: '/x' }), { parent_tool_use_id: '1' }),
      toolResult('2', 'text', { parent_tool_use_id: '1' }),
      toolResult('1', [text('Found')]),
    ],
    events: [
      'a calls Task {}',
      'a calls Read {"file_path":"/x"} in 1',
      'a got from Read: text in 1',
      'a got from Task: [\n  {\n    "type": "text",\n    "text": "Found"\n  }\n]',
    ],
  },
  {
    name: 'an answer that comes in one piece after its stream was cut is not lost',
    messages: [start('a'), delta('Hel'), assistant(text('Hello')), result()],
    events: ['a: Hel…', 'a answers: Hello', 'complete'],
  },
  {
    name: 'commentary comes before its call also in one piece',
    messages: [assistant(text('Let me see.')), assistant(call('1', 'Bash', { command: 'ls' }))],
    events: ['undefined says: Let me see.', 'undefined calls Bash {"command":"ls"}'],
  },
  {
    name: 'a refused key ends the turn at the first try',
    messages: [{ type: 'system', subtype: 'api_retry', error: 'authentication_failed' }],
    events: ['Authentication Failed', 'complete'],
  },
  {
    name: 'a conversation that is gone',
    messages: [
      result({ subtype: 'error_during_execution', errors: ['No conversation found with session ID: 1'] }),
    ],
    events: ['Conversation Lost', 'complete'],
  },
];

test.each(turns)('$name', ({ messages, events }) => {
  expect(adapt(messages).map(describe)).toEqual(events);
});

test('the size of the context is that of the last request, the output that of the whole turn', () => {
  expect(adapt([assistant(text('Hello')), result()]).at(-1)).toMatchObject({
    usage: { inputTokens: 100, cacheReadTokens: 90, outputTokens: 7, costUsd: 0.5, contextWindow: 200_000 },
  });
});

afterEach(() => vi.unstubAllEnvs());

test.each([
  ['authentication_failed', 'Not logged in · Please run /login', 'No API Key'],
  ['authentication_failed', 'Invalid API key · Fix external API key', 'Authentication Failed'],
  ['billing_error', 'Credit balance is too low', 'Billing Error'],
  ['rate_limit', 'API Error: Request rejected (429) · slow down', 'Rate Limit Exceeded'],
  ['server_error', 'API Error: 529 {"type":"error"} · check status.claude.com', 'Service Error'],
  ['unknown', 'API Error: Unable to connect to API (UND_ERR_SOCKET)', 'Connection Error'],
  ['unknown', 'API Error: Headers.append: "sk-secret" is an invalid header value.', 'Unknown Error'],
])('%s "%s" is told as "%s", without any key', (error, words, title) => {
  vi.stubEnv('ANTHROPIC_API_KEY', 'sk-secret');
  const [event] = adapt([assistant(text(words), { error })]);
  expect(event).toMatchObject({ type: 'typed_error', error: { title } });
  expect(JSON.stringify(event)).not.toContain('sk-secret');
});

function adapt(messages: object[]): AgentEvent[] {
  const adapter = new ClaudeEventAdapter();
  adapter.startTurn();
  return messages.flatMap((message) => adapter.adapt(message as SDKMessage));
}

function describe(event: AgentEvent): string {
  if (event.type === 'complete') return 'complete';
  if (event.type === 'typed_error') return event.error.title ?? '';
  const place = event.type !== 'text_delta' && event.parentToolUseId ? ` in ${event.parentToolUseId}` : '';
  switch (event.type) {
    case 'text_delta':
      return `${event.turnId}: ${event.text}…`;
    case 'text_complete':
      return `${event.turnId} ${event.isIntermediate ? 'says' : 'answers'}: ${event.text}${place}`;
    case 'tool_start': {
      const intent = event.intent ? ` to ${event.intent}` : '';
      return `${event.turnId} calls ${event.toolName} ${JSON.stringify(event.input)}${intent}${place}`;
    }
    case 'tool_result':
      return `${event.turnId} got from ${event.toolName}: ${event.result}${place}`;
  }
}
