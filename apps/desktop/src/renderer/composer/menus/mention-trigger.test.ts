import { expect, test } from 'vitest';
import { isValidMentionTrigger } from './mention-trigger.ts';

test.each([
  ['@', true],
  ['a @', true],
  ['a\r\n@', true],
  ['a\u00A0@', true],
  ['(@', true],
  ['"@', true],
  ["'@", true],
  ['a@', false],
  ['1@', false],
  ['a.@', false],
  ['a-@', false],
  ['_@', false],
  [')@', false],
  ['@@', false],
])('%j opens the menu: %s', (text, opens) => {
  expect(isValidMentionTrigger(text, text.length - 1)).toBe(opens);
});

test('outside the text nothing opens', () => {
  expect([-1, 5].map((at) => isValidMentionTrigger(' @', at))).toEqual([false, false]);
});
