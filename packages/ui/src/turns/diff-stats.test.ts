import { expect, test } from 'vitest';
import { computeDiffStats } from './diff-stats.ts';

const patch = '@@ -1 +1,2 @@\n-a\n+b\n+c';

test.each([
  { tool: 'Edit', input: { old_string: 'a\nb\n', new_string: 'a\nc\nd\n' }, stats: [2, 1] },
  { tool: 'Edit', input: { old_string: 'a', new_string: 'a' }, stats: [0, 0] },
  { tool: 'Edit', input: { old_string: '' }, stats: undefined },
  {
    tool: 'Edit',
    input: { changes: [{ path: 'a', diff: patch }, { diff: patch }, { diff: '' }, null] },
    stats: [4, 2],
  },
  { tool: 'Edit', input: { changes: [{ path: 'a', diff: 'no diff' }] }, stats: undefined },
  { tool: 'Write', input: { content: 'a\nb\nc' }, stats: [3, 0] },
  { tool: 'Write', input: { content: '' }, stats: undefined },
  { tool: 'Read', input: { content: 'a' }, stats: undefined },
  { tool: 'Edit', input: undefined, stats: undefined },
])('$tool $input: $stats', ({ tool, input, stats }) => {
  expect(computeDiffStats(tool, input)).toEqual(stats && { additions: stats[0], deletions: stats[1] });
});
