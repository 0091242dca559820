import { expect, test } from 'vitest';
import { mergeTexts } from './merge-texts.ts';

test.each([
  { name: 'only mine', basis: 'a', own: 'ab', other: 'a', merged: 'ab' },
  { name: 'only the other one', basis: 'a', own: 'a', other: 'ab', merged: 'ab' },
  { name: 'both the same', basis: 'a', own: 'b', other: 'b', merged: 'b' },
  { name: 'distant lines', basis: 'a\nb\nc', own: 'A\nb\nc', other: 'a\nb\nC', merged: 'A\nb\nC' },
  {
    name: 'distant lines, the other way',
    basis: 'a\nb\nc',
    own: 'a\nb',
    other: 'x\na\nb\nc',
    merged: 'x\na\nb',
  },
  { name: 'both at the end', basis: 'a', own: 'a\nmine', other: 'a\ntheirs', merged: 'a\ntheirs\nmine' },
  { name: 'both begin', basis: '', own: 'mine', other: 'theirs', merged: 'theirs\nmine' },
  {
    name: 'the same line',
    basis: 'a\nb\nc',
    own: 'a\nmine\nc',
    other: 'a\ntheirs\nc',
    merged: 'a\ntheirs\nmine\nc',
  },
  { name: 'a line above mine', basis: 'a', own: 'a mine', other: 'x\na', merged: 'x\na mine' },
  { name: 'lines that repeat', basis: 'a\na', own: 'a\na\na', other: 'a', merged: 'a\na' },
  { name: 'emptied meanwhile', basis: 'a\nb', own: 'a\nb\nmine', other: '', merged: '\nmine' },
])('$name', ({ basis, own, other, merged }) => {
  expect(mergeTexts(basis, own, other)).toBe(merged);
});
