import { expect, test } from 'vitest';
import { classifyToolKind, messageLengthBucket } from './categories.ts';

test.each([
  [[0, 10], '0-10'],
  [[11, 50], '11-50'],
  [[51, 200], '51-200'],
  [[201, 500], '201-500'],
  [[501, 1000], '501-1000'],
  [[1001, 99_999], '1001+'],
])('lengths of %j count as %s', (lengths, bucket) => {
  expect(lengths.map(messageLengthBucket)).toEqual([bucket, bucket]);
});

test.each([
  ['mcp__server__tool', 'mcp'],
  ['NotebookEdit', 'notebookedit'],
  ['read', 'other'],
  ['custom_tool', 'other'],
])('%s is of the kind %s', (name, kind) => expect(classifyToolKind(name)).toBe(kind));
