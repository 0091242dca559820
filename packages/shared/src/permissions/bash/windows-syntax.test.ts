import { expect, test } from 'vitest';
import { looksLikeCmdBuiltin, normalizeWindowsPathsForBashParser } from './windows-syntax.ts';

test.each([
  [String.raw`type C:\Users\me\notes.txt`, 'type C:/Users/me/notes.txt'],
  [String.raw`dir C:\tmp|sort abc:\x`, 'dir C:/tmp|sort abc:/x'],
  [String.raw`cat 'C:\a b' \n`, String.raw`cat 'C:\a b' \n`],
  [String.raw`ls "C:\Program Files\" C:\x`, 'ls "C:\\Program Files/" C:/x'],
  [String.raw`ls "\\server\share"`, String.raw`ls "//server\share"`],
  [String.raw`ls "C:\open`, String.raw`ls "C:\open`],
])('%s is read by bash syntax as %s', (command, normalized) => {
  expect(normalizeWindowsPathsForBashParser(command)).toBe(normalized);
});

test('commands of the Windows interpreter', () => {
  const commands = ['del notes.txt', 'IF NOT EXIST x', 'for /f x', 'set X=1', 'del "a"', 'copying x', 'ls'];
  expect(commands.filter(looksLikeCmdBuiltin)).toEqual(commands.slice(0, 4));
});
