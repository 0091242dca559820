import { readdirSync, readFileSync } from 'node:fs';
import { temporaryHome } from '@zentrove/test-kit/temporary-home';
import { expect, test } from 'vitest';
import { addWorkspace, getDefaultWorkspacesDir, getWorkspaces } from './workspaces.ts';

const readConfig = (folder: string) => JSON.parse(readFileSync(`${folder}/config.json`, 'utf8'));

test('the first workspace creates the settings and is the active one; a known folder is not added twice', () => {
  using home = temporaryHome().enter();
  expect(getWorkspaces()).toEqual([]);
  const first = addWorkspace('My Workspace', `${getDefaultWorkspacesDir()}/my-workspace`);
  const second = addWorkspace('Notes', `${home.path}/notes`);
  expect(addWorkspace('All notes', `${home.path}/notes`)).toEqual({ ...second, name: 'All notes' });

  expect(getWorkspaces()).toEqual([first, { ...second, name: 'All notes' }]);
  expect(readConfig(home.configFolder).activeWorkspaceId).toBe(first.id);
  expect(readdirSync(home.path)).toContain('notes');
});

test('settings of other versions survive, and a file that cannot be read is kept beside the new one', () => {
  using home = temporaryHome().enter();
  home.write('.zentrove/config.json', { workspaces: [], colorTheme: 'nord' });
  addWorkspace('Notes', `${home.path}/notes`);
  expect(readConfig(home.configFolder)).toMatchObject({
    colorTheme: 'nord',
    workspaces: [{ name: 'Notes' }],
  });

  home.write('.zentrove/config.json', '{"workspaces": [{"name": "Precious"');
  addWorkspace('Notes', `${home.path}/notes`);
  const copy = readdirSync(home.configFolder).find((name) => name.endsWith('.unreadable'));
  expect(readFileSync(`${home.configFolder}/${copy}`, 'utf8')).toContain('Precious');
  expect(getWorkspaces()).toMatchObject([{ name: 'Notes' }]);
});
