import { expect, test } from 'vitest';
import { correctMessage } from './tool-outputs.ts';

const DECLINED =
  'API Error: Claude Code is unable to respond to this request, which appears to violate our Usage Policy (https://policy.example). It looks harmful. Try another way. If you are seeing this refusal repeatedly, try running /model x to switch models.';
const OWN_WORDS =
  'The model declined this task because it appears to violate the usage policy of the AI service. It looks harmful. Try another way.';

/** Returns what becomes of a tool's result. */
function correct(tool: string, content: unknown): unknown {
  const result = { type: 'tool_result', tool_use_id: '1', content };
  correctMessage({ content: [{ type: 'tool_use', id: '1', name: tool }, result] }, new Map());
  return result.content;
}

test.each([
  [DECLINED, OWN_WORDS],
  ['API Error: 529 {"error":{}} · check status.claude.com', 'API Error: 529 {"error":{}}'],
  [
    "There's an issue with the selected model (x). It may not exist. Run --model to pick a different model.",
    "There's an issue with the selected model (x). It may not exist.",
  ],
  [
    "API Error: Claude's response exceeded the 64000 output token maximum. To configure this behavior, set the X environment variable.",
    'The answer was cut off after 64000 tokens, the limit for one answer. Ask for less at once.',
  ],
  ['Invalid API key · Fix external API key', 'Invalid API key'],
  ['No assistant messages found', 'The sub-agent has ended without an answer.'],
  ["agentId: a1 (use SendMessage with to: 'a1' to continue this agent)\n<usage>", 'agentId: a1\n<usage>'],
  [
    "Launched.\nagentId: a1 (internal ID. Use SendMessage with to: 'a1' to continue this agent.)\nIt works.",
    'Launched.\nagentId: a1 (internal ID.)\nIt works.',
  ],
  ['Start it with: Run --model x', 'Start it with: Run --model x'],
])('a sub-agent reports nothing about another program: %s', (report, corrected) => {
  expect(correct('Agent', [{ type: 'text', text: report }])).toEqual([{ type: 'text', text: corrected }]);
  expect(correct('Agent', report)).toBe(corrected);
  // A log may contain the same.
  expect(correct('Bash', report)).toBe(report);
});

test('a sub-agent in the background reports in the same words', () => {
  const notify = (answer: string) =>
    `<task-notification>\n<status>completed</status>\n<result>${answer}</result>\n</task-notification>\n`;
  const message = { content: notify(DECLINED) };
  correctMessage(message, new Map());
  expect(message.content).toBe(notify(OWN_WORDS));
});
