import { expect, test } from 'vitest';
import { extractLabelId, formatDisplayValue, formatLabelEntry, parseLabelEntry } from './label-entries.ts';

test.each([
  ['bug', undefined],
  ['priority::3', 3],
  ['change::-0.5', -0.5],
  ['size::1e3', '1e3'],
  ['note::', ''],
  ['note::a::b', 'a::b'],
  ['due::2026-01-30', new Date(Date.UTC(2026, 0, 30))],
  ['due::2026-01-30T09:05', new Date(Date.UTC(2026, 0, 30, 9, 5))],
  ['due::2026-02-30', '2026-02-30'],
  ['due::2026-13-01', '2026-13-01'],
  ['due::2026-01-30T25:00', '2026-01-30T25:00'],
])('%s has the value %s and is written back unchanged', (entry, value) => {
  const { id, value: parsed } = parseLabelEntry(entry);
  expect(parsed).toEqual(value);
  expect(id).toBe(extractLabelId(entry));
  expect(formatLabelEntry(id, parsed)).toBe(entry);
});

test('dates are shown as the calendar day that was stored, in every time zone', () => {
  expect(formatDisplayValue('2026-01-30', 'date')).toBe('Jan 30, 2026');
  expect(formatDisplayValue('2026-01-30T23:59', 'date')).toBe('Jan 30, 2026');
  expect(formatDisplayValue('soon', 'date')).toBe('soon');
  expect(formatDisplayValue('2026-01-30')).toBe('2026-01-30');
});
