import { join } from 'node:path';
import { ownHome } from '@zentrove/test-kit/own-home';
import { expect, test } from 'vitest';
import {
  detectAppConfigFileType,
  detectConfigFileType,
  validateConfigFileContent,
} from './config-file-type.ts';

test.each([
  ['/w', '/w/sources/github/config.json', 'source', 'github'],
  ['/w/', '/w/sources/github/permissions.json', 'permissions', 'github'],
  ['C:\\w', 'C:\\w\\skills\\notes\\SKILL.md', 'skill', 'notes'],
  ['/w', '/w/statuses/config.json', 'statuses', undefined],
  ['/w', '/w/labels/config.json', 'labels', undefined],
  ['/w', '/w/automations.json', 'automations', undefined],
  ['/w', '/w/permissions.json', 'permissions', undefined],
])('in %s, %s is a file of the kind %s', (root, path, type, slug) => {
  const displayFile = path.slice(path.indexOf('w') + 2).replaceAll('\\', '/');
  const file = detectConfigFileType(path, root);
  expect(file).toEqual({ type, slug, displayFile });
  expect(validateConfigFileContent(file!, type === 'skill' ? '---\n[\n---' : '{').valid).toBe(false);
});

test.each([
  '/w2/sources/github/config.json',
  '/W/permissions.json',
  '/w/skills/notes/skill.md',
  '/w/sources/a/b/config.json',
  '/w/config.json',
  '/w/views.json',
])('%s is written unchecked', (path) => {
  expect(detectConfigFileType(path, '/w')).toBeNull();
});

test('of the files of the app, the table of tool icons is checked', () => {
  const { configFolder } = ownHome;
  const file = detectAppConfigFileType(join(configFolder, 'tool-icons/tool-icons.json'));
  expect(file).toEqual({ type: 'tool-icons', displayFile: 'tool-icons/tool-icons.json' });
  expect(validateConfigFileContent(file!, '{"version": 1, "tools": []}').valid).toBe(true);
  expect(detectAppConfigFileType(join(configFolder, 'config.json'))).toBeNull();
});
