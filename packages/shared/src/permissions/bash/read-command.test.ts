import { expect, test } from 'vitest';
import { parseReadCommand } from './read-command.ts';

test.each([
  ['cat a.txt', { filePath: 'a.txt' }],
  ['cat "a b.txt" > copy', { filePath: 'a b.txt' }],
  ["sed -n '10,20p' a", { filePath: 'a', startLine: 10, endLine: 20 }],
  ['sed -n 5p a', { filePath: 'a', startLine: 5, endLine: 5 }],
  ['head -20 a', { filePath: 'a', startLine: 1, endLine: 20 }],
  ['head -n 20 a', { filePath: 'a', startLine: 1, endLine: 20 }],
  ['tail -n 50 a', { filePath: 'a' }],
  [`/bin/bash -lc "head -n 5 'a'"`, { filePath: 'a', startLine: 1, endLine: 5 }],
])('%s reads a file', (command, read) => {
  expect(parseReadCommand(command)).toEqual({ ...read, originalCommand: command });
});

test.each([
  ...['cat -n a', 'cat a b', 'cat', "sed -n '1p;2p' a", 'sed 5p a', 'head -n20 a', 'tail -f a', 'sh a'],
  ...['cat a | grep b', 'cat a && cat b', 'cat "a', 'rm a', 'cat "$(rm a)"', 'toString a'],
])('%s is no plain read', (command) => {
  expect(parseReadCommand(command)).toBeUndefined();
});
