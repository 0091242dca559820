import { expect, test } from 'vitest';
import { formatCompactTokens, formatTurnDuration } from './number-formats.ts';

test.each([
  [-1, '--'],
  [Number.NaN, '--'],
  [0, '0.0s'],
  [2500, '2.5s'],
  [59_940, '59.9s'],
  [59_960, '1m 0s'],
  [65_000, '1m 5s'],
  [119_400, '1m 59s'],
  [119_600, '2m+'],
  [125_000, '2m+'],
])('%d ms are %s', (milliseconds, text) => {
  expect(formatTurnDuration(milliseconds)).toBe(text);
});

test.each([
  [-1, '0'],
  [Number.POSITIVE_INFINITY, '0'],
  [999.9, '999'],
  [1000, '1.0k'],
  [9999, '10.0k'],
  [12_345, '12k'],
])('%d tokens are %s', (count, text) => {
  expect(formatCompactTokens(count)).toBe(text);
});
