import type { ChildProcess, spawn, SpawnOptions } from 'node:child_process';
import type { Writable } from 'node:stream';
import { enterSandbox } from './enter-sandbox.ts';
import { FILTER_FD, type Sandbox } from './sandbox.ts';

/** Starts a program in a sandbox as `start` would start it outside. */
export function spawnInSandbox(
  start: typeof spawn,
  sandbox: Sandbox,
  command: string,
  args: readonly string[],
  options: SpawnOptions,
): ChildProcess {
  const entrance = enterSandbox(sandbox);
  const given = Array.isArray(options.stdio) ? options.stdio : [options.stdio, options.stdio, options.stdio];
  const stdio = Array.from({ length: FILTER_FD }, (_, index) => given[index] ?? 'pipe');
  if (entrance.filter) stdio.push('pipe');
  const child = start(entrance.program, [...entrance.args, command, ...args], { ...options, stdio });
  const filter = child.stdio[FILTER_FD] as Writable | null | undefined;
  filter?.on('error', () => {}); // It has ended already, and says why itself.
  filter?.end(entrance.filter);
  return child;
}
