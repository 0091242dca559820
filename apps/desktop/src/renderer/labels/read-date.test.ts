import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { toDayText } from './day-text.ts';
import { readDate } from './read-date.ts';

// A Wednesday.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 0, 28, 18, 30) }));
afterEach(() => void vi.useRealTimers());

test.each([
  ['tomorrow', '2026-01-29'],
  ['monday', '2026-02-02'],
  ['last monday', '2026-01-26'],
  ['jan 28', '2026-01-28'],
  ['jan 5', '2027-01-05'],
  ['jan 5 2020', '2020-01-05'],
  ['3 days ago', '2026-01-25'],
])('“%s” is %s', (text, day) => {
  expect(toDayText(readDate(text)!)).toBe(day);
});
