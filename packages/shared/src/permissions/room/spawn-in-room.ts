import type { ChildProcess, spawn, SpawnOptions } from 'node:child_process';
import type { Writable } from 'node:stream';
import { enterRoom } from './enter-room.ts';
import { FILTER_FD, type Room } from './room.ts';

/** Starts a program in a room as `start` would start it outside. */
export function spawnInRoom(
  start: typeof spawn,
  room: Room,
  command: string,
  args: readonly string[],
  options: SpawnOptions,
): ChildProcess {
  const entrance = enterRoom(room);
  const given = Array.isArray(options.stdio) ? options.stdio : [options.stdio, options.stdio, options.stdio];
  const stdio = Array.from({ length: FILTER_FD }, (_, index) => given[index] ?? 'pipe');
  if (entrance.filter) stdio.push('pipe');
  const child = start(entrance.program, [...entrance.args, command, ...args], { ...options, stdio });
  const filter = child.stdio[FILTER_FD] as Writable | null | undefined;
  filter?.on('error', () => {}); // It has ended already, and says why itself.
  filter?.end(entrance.filter);
  return child;
}
