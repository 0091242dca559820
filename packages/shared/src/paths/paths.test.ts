import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { expandPath, isPlainName, pathStartsWith, toPortablePath } from './paths.ts';

const home = homedir();

test.each([
  ['~', home],
  ['~/', home],
  ['~/a/../b', join(home, 'b')],
  ['${HOME}/x', join(home, 'x')],
  ['$HOME/x', join(home, 'x')],
  ['$HOMEWORK/x', resolve('$HOMEWORK/x')],
  ['', ''],
])('%s stands for %s', (path, full) => {
  expect(expandPath(path)).toBe(full);
});

test('a relative path starts at the base folder', () => {
  expect(expandPath('a/b', '/base')).toBe(resolve('/base/a/b'));
});

test.each([
  [home, '~'],
  [join(home, 'docs', 'x'), '~/docs/x'],
  [`${home}-elsewhere/x`, resolve(`${home}-elsewhere/x`)],
  [resolve('/srv/./data'), resolve('/srv/data')],
])('%s is stored as %s', (path, stored) => {
  expect(toPortablePath(path)).toBe(stored);
});

test.each([
  ['/a/b/c', '/a/b/', true],
  ['/a/b', '/a/b', true],
  ['/a/bc', '/a/b', false],
  ['/a', '/', true],
])('%s lies in %s: %s', (file, folder, expected) => {
  expect(pathStartsWith(file, folder)).toBe(expected);
});

test('a name that leads out of its folder is not a plain one', () => {
  expect(['notes', '.env', 'a..b'].every(isPlainName)).toBe(true);
  expect(['', '.', '..', 'a/b', '..\\a'].some(isPlainName)).toBe(false);
});
