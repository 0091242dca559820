import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { openSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { needs } from '@zentrove/test-kit/needs';
import { ownHome } from '@zentrove/test-kit/own-home';
import { expect, test } from 'vitest';
import { markEnvironment } from './marked-processes.ts';
import { limitLeftOutput } from './output-limit.ts';

test(
  'a server ends once it has printed too much into a deleted file, but not into a log of its own',
  needs('Linux'),
  async () => {
    const start = async (name: string, command: string) => {
      const path = join(ownHome.path, name);
      const options = { cwd: ownHome.path, env: { ...process.env, ...markEnvironment('agent') } };
      const server = spawn('sh', ['-c', command], {
        ...options,
        stdio: ['ignore', openSync(path, 'a'), 'pipe'],
      });
      await once(server.stderr!, 'data');
      return path;
    };
    // The files only seem that large.
    const log = await start('server.log', 'truncate -s 6G server.log; echo ready >&2; exec sleep 1011');
    await start('output', 'truncate -s 6G output; rm output; echo ready >&2; exec sleep 1012');
    await limitLeftOutput();
    const running = ownHome.processes();
    running.forEach(({ pid }) => process.kill(pid));
    expect(running.map(({ command }) => command)).toEqual(['sleep 1011']);
    expect(statSync(log).size).toBe(6 * 2 ** 30);
  },
);
