import { expect, test } from 'vitest';
import { foldName } from './fold-name.ts';

test.each([
  ['Übung', 'übung'.normalize('NFD')],
  ['Straße', 'STRASSE'],
  ['İstanbul', 'istanbul'],
  ['IŞIK', 'ışık'],
  ['İSTANBUL'.toLowerCase(), 'Istanbul'],
  ['ΟΔΟΣ', 'οδός'.normalize('NFD').replace('\u0301', '')],
  ['한글', '한글'.normalize('NFD')],
  ['ガス', 'ｶﾞｽ'],
  ['Gmail', 'Ｇｍａｉｌ'],
])('%s is %s', (name, typed) => {
  expect(foldName(name)).toBe(foldName(typed));
});

test.each([
  ['schön', 'schon'],
  ['कि', 'की'],
  ['が', 'か'],
])('%s is not %s', (name, other) => {
  expect(foldName(name)).not.toBe(foldName(other));
});
