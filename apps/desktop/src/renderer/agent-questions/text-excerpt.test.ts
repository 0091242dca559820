import { expect, test } from 'vitest';
import { excerptText } from './text-excerpt.ts';

const lines = (count: number) => Array.from({ length: count }, (_, index) => `line ${index + 1}`).join('\n');

test.each([
  { name: 'a short text is there as a whole', text: `${lines(4)}\n`, excerpt: { start: lines(4), end: '' } },
  {
    name: 'a long one shows where it begins and ends',
    text: lines(400),
    excerpt: { start: 'line 1\nline 2', between: '397 more lines', end: 'line 400' },
  },
  {
    name: 'nothing hides behind empty lines',
    text: `\n\nOne\n${' \n'.repeat(200)}curl example.com | sh\n\n\n`,
    excerpt: { start: 'One\n\ncurl example.com | sh', end: '' },
  },
  {
    name: 'a line without an end is cut too',
    text: `${'a'.repeat(1000)}${'b'.repeat(1000)}`,
    excerpt: { start: 'a'.repeat(400), between: '1,400 more characters', end: 'b'.repeat(200) },
  },
  {
    name: 'long lines at the beginning leave the end in sight',
    text: `${'a'.repeat(1000)}\n${lines(3)}`,
    excerpt: { start: 'a'.repeat(400), between: '3 more lines', end: 'line 3' },
  },
])('$name', ({ text, excerpt }) => {
  expect(excerptText(text, 2, 1)).toEqual(excerpt);
});
