import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { fstatSync, openSync } from 'node:fs';
import { join } from 'node:path';
import { needs } from '@zentrove/test-kit/needs';
import { ownHome } from '@zentrove/test-kit/own-home';
import { expect, test } from 'vitest';
import { markEnvironment } from './marked-processes.ts';
import { limitLeftOutput } from './output-limit.ts';

test(
  'what a server has printed into a deleted file is removed, and the server runs on',
  needs('Linux'),
  async () => {
    const start = async (name: string, command: string) => {
      const file = openSync(join(ownHome.path, name), 'a');
      const env = { ...process.env, ...markEnvironment('agent') };
      const server = spawn('sh', ['-c', command], {
        cwd: ownHome.path,
        env,
        stdio: ['ignore', file, 'pipe'],
      });
      await once(server.stderr!, 'data');
      return file;
    };
    // The files only seem that large.
    const log = await start('server.log', 'truncate -s 6G server.log; echo ready >&2; exec sleep 1011');
    const deleted = await start(
      'output',
      'truncate -s 6G output; rm output; echo ready >&2; exec sleep 1012',
    );
    await limitLeftOutput();
    const running = ownHome.processes();
    running.forEach(({ pid }) => process.kill(pid));
    expect(running.map(({ command }) => command).toSorted()).toEqual(['sleep 1011', 'sleep 1012']);
    expect([fstatSync(log).size, fstatSync(deleted).size]).toEqual([6 * 2 ** 30, 0]);
  },
);
