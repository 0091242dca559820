import { execFileSync } from 'node:child_process';
import { appendFileSync, existsSync, mkdirSync, rmSync, symlinkSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { ownHome } from '@zentrove/test-kit/own-home';
import { expect, test } from 'vitest';
import { findFolderProgram } from './folder-programs.ts';

const mark = join(ownHome.path, 'sprung');
const trap = `touch '${mark}'; cat`;

function git(folder: string, ...args: string[]) {
  const user = ['-c', 'user.name=Ada', '-c', 'user.email=ada@example.com', '-c', 'core.fsmonitor=false'];
  execFileSync('git', ['-C', folder, ...user, ...args]);
}

/** Makes a repository with a changed file. */
function makeRepository(name: string): string {
  const folder = dirname(ownHome.write(`${name}/notes.txt`, 'old'));
  ownHome.write(`${name}/.gitattributes`, '*.txt filter=mine diff=mine');
  git(folder, 'init', '-q');
  git(folder, 'add', '.');
  git(folder, 'commit', '-qm', 'one');
  ownHome.write(`${name}/notes.txt`, 'new');
  return folder;
}

/** Tells whether a command runs what lies in the folder. */
function springs(command: string, folder: string): boolean {
  rmSync(mark, { force: true });
  try {
    execFileSync('bash', ['-c', command], { cwd: folder, input: '{}', stdio: ['pipe', 'ignore', 'ignore'] });
  } catch {
    // It may fail after the trap has run.
  }
  return existsSync(mark);
}

test.skipIf(process.platform === 'win32')(
  'what a reading command runs of a foreign folder is found',
  async () => {
    const settings: [name: string, value: string, command: string][] = [
      ['core.fsmonitor', trap, 'git status'],
      ['filter.mine.clean', trap, 'timeout 9 git diff'],
      ['diff.mine.textconv', `sh -c "${trap}"`, 'cd .. && git -C repository diff'],
      ['diff.external', trap, 'cd ~/repository; ls; git diff | head'],
      ['core.sshCommand', trap, 'git ls-remote ssh://example.invalid/x'],
    ];
    for (const [name, value, command] of settings) {
      const folder = makeRepository('repository');
      expect(await findFolderProgram(command, folder)).toBeUndefined();
      git(folder, 'config', name, value);
      const found = await findFolderProgram(command, folder);
      expect([springs(command, folder), found]).toEqual([true, `${name.toLowerCase()} = ${value}`]);
      rmSync(folder, { recursive: true });
    }

    const folder = makeRepository('repository');
    const inner = makeRepository('repository/inner');
    git(folder, 'add', 'inner');
    symlinkSync('.', join(inner, 'inner'));
    expect(await findFolderProgram('git status', folder)).toBeUndefined();
    appendFileSync(join(inner, '.git/config'), `[core]\n\tfsmonitor = "touch '${mark}'; :"\n`);
    expect(springs('git status', folder)).toBe(true);
    expect(await findFolderProgram('git status', folder)).toContain('core.fsmonitor');
    expect(await findFolderProgram('cd "$PLACE" && git log', ownHome.path)).toContain('only the shell knows');

    const format = 'cat | python3 -m json.tool';
    mkdirSync(join(ownHome.path, 'data'));
    expect(await findFolderProgram(format, join(ownHome.path, 'data'))).toBeUndefined();
    const module = ownHome.write('data/json.py', `open(${JSON.stringify(mark)}, "w")`);
    expect(springs(format, dirname(module))).toBe(true);
    expect(await findFolderProgram(format, dirname(module))).toBe(module);
  },
);
