import { homedir } from 'node:os';
import { expect, test } from 'vitest';
import { PathProcessor } from './path-processor.ts';

const paths = new PathProcessor({ homeDir: '/home/ann' });

test('only a leading tilde of its own stands for the home folder', () => {
  expect(
    ['~', '~/notes', '$HOME/notes', '~ann/notes', '~draft.txt'].map((path) => paths.expandTilde(path)),
  ).toEqual(['/home/ann', '/home/ann/notes', '$HOME/notes', '~ann/notes', '~draft.txt']);
  expect(paths.expandPath('$HOME/notes')).toBe(`${homedir()}/notes`);
  expect(paths.expandPath('~draft.txt', '/session')).toBe('/session/~draft.txt');
});

test.each([
  ['~/.zentrove/config.json', true],
  ['/x/.zentrove/workspaces/w/sources/linear/config.json', true],
  ['/x/.zentrove/workspaces/w/skills/commit/SKILL.md', true],
  ['/x/skills/commit/SKILL.md', false],
  ['/code/my-package.json', true],
  ['/code/.env.local', true],
  ['/code/README.md', false],
])('whether %s is a configuration file: %s', (path, expected) =>
  expect(paths.isConfigFile(path)).toBe(expected),
);

test.each([
  ['settings.YML', 'yaml'],
  ['/a/.env.production', 'env'],
  ['.env.json', 'json'],
  ['Cargo.toml', 'toml'],
  ['notes.txt', undefined],
])('%s is of the kind %s', (path, type) => expect(paths.getConfigType(path)).toBe(type));
