import { expect, test } from 'vitest';
import { estimateTextWidth, isFullWidthCodePoint, measureMultilineText } from './text-metrics.ts';

test.each([
  ['', 13, 500, 1.95],
  ['Hello', 13, 500, 31.59],
  ['W', 10, 400, 9.6],
  ['Hello', 13, 700, 33.15],
  ['漢字', 10, 400, 23.1],
  ['🎉', 10, 400, 12.3],
  ['e\u0301', 10, 400, 6.9],
  ['é', 10, 400, 6.9],
])('%j in %i px, weight %i, is %d wide', (text, fontSize, fontWeight, width) => {
  expect(estimateTextWidth(text, fontSize, fontWeight)).toBeCloseTo(width, 5);
});

test('formatting takes no room', () => {
  expect(measureMultilineText('a\n<b>bb</b>', 10, 400)).toEqual({
    width: estimateTextWidth('bb', 10, 400),
    height: 26,
    lines: ['a', '<b>bb</b>'],
    lineHeight: 13,
  });
});

test.each([
  ['a', false],
  ['ä', false],
  ['한', true],
  ['ア', true],
  ['Ａ', true],
  ['ｱ', false],
  ['𠀀', true],
])('%s has full width: %s', (character, isFullWidth) => {
  expect(isFullWidthCodePoint(character.codePointAt(0) ?? 0)).toBe(isFullWidth);
});
