import { expect, test } from 'vitest';
import { HIDDEN_PARTS, writePattern } from './query-pattern.ts';

test.each([
  ['_a', '_'],
  [' a', ' '],
  ['a b', 'a*'],
  ['a b', 'a]('],
])('the query %j reads a long text of %j once', (query, part) => {
  const pattern = new RegExp(writePattern(query, { between: HIDDEN_PARTS }), 'gi');
  expect(pattern.test(part.repeat(500_000))).toBe(false);
});
