import { expect, test } from 'vitest';
import { stripMarkdown } from './strip-markdown.ts';

test.each([
  ['', ''],
  [undefined, ''],
  ['# Done ✅\n\nI **fixed** the [login](https://a.example) 🎉', 'Done I fixed the login'],
  ['First  \nline\n\n- one\n- two\n\n> quote', 'First line one two quote'],
  ['`snake_case.ts` has 2 * 3 = 6 [sic], cut **of', 'snake_case.ts has 2 * 3 = 6 [sic], cut **of'],
])('%j reads as %j', (text, plain) => {
  expect(stripMarkdown(text)).toBe(plain);
});
