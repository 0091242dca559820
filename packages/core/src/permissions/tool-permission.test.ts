import { expect, test } from 'vitest';
import { decideToolCall } from './tool-permission.ts';

test.each([
  ['Read', {}, { safe: 'allow', ask: 'allow', 'allow-all': 'allow' }],
  ['Agent', {}, { safe: 'allow', ask: 'allow', 'allow-all': 'allow' }],
  ['Agent', { isolation: 'worktree' }, { safe: 'deny', ask: 'deny', 'allow-all': 'allow' }],
  ['Write', {}, { safe: 'deny', ask: 'ask', 'allow-all': 'allow' }],
  ['Bash', {}, { safe: 'deny', ask: 'ask', 'allow-all': 'allow' }],
  ['mcp__mail__send', {}, { safe: 'deny', ask: 'ask', 'allow-all': 'allow' }],
  ['AskUserQuestion', {}, { safe: 'deny', ask: 'deny', 'allow-all': 'deny' }],
] as const)('%s %j', (toolName, input, expected) => {
  const decisions = (['safe', 'ask', 'allow-all'] as const).map((mode) => [
    mode,
    decideToolCall(toolName, input, mode).behavior,
  ]);
  expect(Object.fromEntries(decisions)).toEqual(expected);
});
