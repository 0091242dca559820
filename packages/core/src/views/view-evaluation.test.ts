import { expect, test } from 'vitest';
import { getDefaultViews } from './view-config.ts';
import { buildViewContext, compileAllViews, evaluateViews, type ViewedSession } from './view-evaluation.ts';

const hour = 3_600_000;
const session: ViewedSession = {
  name: 'Release plan',
  sessionStatus: 'needs-review',
  labels: ['bug', 'priority::3'],
  lastMessageAt: Date.now() - 36 * hour,
  createdAt: Date.now() + hour,
  lastMessageRole: 'plan',
  permissionMode: 'safe',
  tokenUsage: { inputTokens: 1, outputTokens: 1, totalTokens: 2000, costUsd: 1, contextTokens: 1 },
};

function matches(expression: string, metadata = session): boolean {
  const view = { id: 'view-any', name: 'Any', expression };
  return evaluateViews(buildViewContext(metadata), compileAllViews([view])).length === 1;
}

test('the default views', () => {
  const views = compileAllViews(getDefaultViews());
  const idsOf = (metadata: ViewedSession) =>
    evaluateViews(buildViewContext(metadata), views).map((view) => view.id);
  expect(idsOf(session)).toEqual(['view-plan', 'view-explore']);
  expect(idsOf({ hasUnread: true, isProcessing: true })).toEqual(['view-new', 'view-processing']);
  expect(idsOf({})).toEqual([]);
});

test.each([
  'tokenUsage.totalTokens > 1000 and labelCount == 2',
  'contains(labels, "bug") and contains(labels, "priority")',
  'not(isFlagged) and not(contains(labels, "prio"))',
  'todoState in("needs-review", "not(this)")',
  'contains(name, "plan") and not contains(name, "Plan")',
  'startsWith(lower(name), "release") and lower(labelCount) == ""',
  'daysSince(lastUsedAt) > 1.49 and daysSince(lastUsedAt) < 1.51 and hoursSince(lastUsedAt) >= 36',
  'daysSince(createdAt) + daysSince(messageCount) + daysSince(name) == 0',
  'length(labels) == 2 and length(name) == 12 and length(labelCount) == 0',
  'name',
])('%s is true', (expression) => {
  expect(matches(expression)).toBe(true);
});

test.each([
  ['cannot be understood', 'hasUnread &&'],
  ['is empty', ''],
  ['fails', 'name > 3'],
  ['names no field', 'unknown == 1'],
  ['calls no function', 'eval("1")'],
  ['reaches for more than the fields', 'exists(tokenUsage.constructor) or exists(constructor.constructor)'],
  ['gives zero', 'messageCount'],
  ['is longer than anybody writes, which could take for ever', `${'true and '.repeat(500)}true`],
  ['looks for a pattern, which could take for ever', 'name ~= "Release" or not(name ~= "x")'],
])('an expression that %s matches nothing and leaves the other views alone', (_case, expression) => {
  expect(matches(expression)).toBe(false);
  const views = compileAllViews([{ id: 'view-bad', name: 'Bad', expression }, ...getDefaultViews()]);
  expect(evaluateViews(buildViewContext(session), views)).toHaveLength(2);
});
