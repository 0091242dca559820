import { expect, test } from 'vitest';
import { parsePromptReferences } from './prompt-references.ts';

test.each([
  ['@Gmail and @gmail, then (@sum-up)', ['gmail', 'sum-up']],
  ['@a @b\n@c2.', ['a', 'b', 'c2']],
  ['me@example.com "@quoted" @1 @', []],
])('%j names %j', (text, mentions) => {
  expect(parsePromptReferences(text)).toEqual({ mentions });
});
