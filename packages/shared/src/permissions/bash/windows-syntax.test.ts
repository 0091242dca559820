import { expect, test } from 'vitest';
import { looksLikeCmdBuiltin } from './windows-syntax.ts';

test('commands of the Windows interpreter', () => {
  const commands = ['del notes.txt', 'IF NOT EXIST x', 'for /f x', 'set X=1', 'del "a"', 'copying x', 'ls'];
  expect(commands.filter(looksLikeCmdBuiltin)).toEqual(commands.slice(0, 4));
});
