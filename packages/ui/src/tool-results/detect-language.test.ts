import { expect, test } from 'vitest';
import { detectLanguage } from './detect-language.ts';

test.each([
  [' {"a": 1}\n', 'json'],
  ['[1]', 'json'],
  ['[1] a note', 'markdown'],
  ['```ts\nlet a;\n```', 'ts'],
  [' ```ts', 'markdown'],
  ['', 'markdown'],
])('%j is %s', (text, language) => {
  expect(detectLanguage(text)).toBe(language);
});
