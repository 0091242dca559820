import { expect, test } from 'vitest';
import { applySmartTypography } from './smart-typography.ts';

/** "|" marks the caret. */
test.each([
  ['go -> |there', 'go → |there'],
  ['<- <-> |', '<- ↔ |'],
  ['<=> |', '⇔ |'],
  ['wait... |', 'wait… |'],
  ['--- |', '-– |'],
  ['a != |b', 'a ≠ |b'],
  ['`a` ```b``` -> |', '`a` ```b``` → |'],
  ['Use git\nor wait -- |', 'Use git\nor wait – |'],
  ['`a -> |`', null],
  ['Run npm run dev -- |--port 3000', null],
  ['Run go test ./... |', null],
  ['```\n`a` -> |', null],
  ['-> a| -> ', null],
  ['->\u00A0|', null],
  ['->|', null],
  ['|-> ', null],
])('%j becomes %j', (before, after) => {
  const cursor = before.indexOf('|');
  const text = before.replace('|', '');
  const result = applySmartTypography(text, cursor);
  expect(result.replaced).toBe(after !== null);
  expect(`${result.text.slice(0, result.cursor)}|${result.text.slice(result.cursor)}`).toBe(after ?? before);
});
