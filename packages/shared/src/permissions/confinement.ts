import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import type { Writable } from 'node:stream';
import { CONFIG_DIR, HOME_CONFIG_DIR } from '../paths/config-folder.ts';
import { toRealPath } from '../paths/real-path.ts';

// A script that a model has written runs with all that the user may do, unless the system holds it back: on Linux by
// `bwrap`, on macOS by `sandbox-exec`. It then reads files, writes to one, talks to nobody, and starts nothing that stays.

export interface Surroundings {
  cwd: string;
  env: Record<string, string>;
  /** Real paths that it needs, also where most is hidden: among temporary files, and in the app's own folder. */
  readable: string[];
  /** The real path of the one file that it may change. It has to be there. */
  writable?: string;
}

type Child = ChildProcess & { stdout: NodeJS.ReadableStream; stderr: NodeJS.ReadableStream };

let isPossible: Promise<boolean> | undefined;

/** Tells whether this computer can hold a program back. It is tried once: many systems forbid it to ordinary users. */
export function canConfine(): Promise<boolean> {
  isPossible ??= tryOut();
  return isPossible;
}

export function spawnConfined(command: string, args: string[], surroundings: Surroundings): Child {
  const { cwd, env } = surroundings;
  if (process.platform === 'darwin') {
    const options = ['-p', toProfile(surroundings), command, ...args];
    return spawn('/usr/bin/sandbox-exec', options, { cwd, env, stdio: ['ignore', 'pipe', 'pipe'] });
  }
  const child = spawn('bwrap', [...toBwrapOptions(surroundings), '--', command, ...args], {
    cwd,
    env,
    stdio: ['ignore', 'pipe', 'pipe', 'pipe'],
  });
  const filter = child.stdio[FILTER_FD] as Writable;
  filter.on('error', () => {}); // It has ended already, and says why itself.
  filter.end(toSocketFilter());
  return child as Child;
}

async function tryOut(): Promise<boolean> {
  const isKnown =
    process.platform === 'darwin' || (process.platform === 'linux' && process.arch in ARCHITECTURES);
  if (!isKnown) return false;
  const env = { PATH: process.env.PATH ?? '' };
  return new Promise((resolve) => {
    const child = spawnConfined('true', [], { cwd: '/', env, readable: [] });
    child.once('error', () => resolve(false));
    child.once('exit', (code) => resolve(code === 0));
  });
}

/** What lies there is the user's business with the app, secrets included. */
function getOwnFolders(): string[] {
  return [...new Set([CONFIG_DIR, HOME_CONFIG_DIR].map(toRealPath))].filter((folder) => existsSync(folder));
}

const FILTER_FD = 3;

/** A later option counts more than an earlier one. */
function toBwrapOptions({ cwd, readable, writable }: Surroundings): string[] {
  return [
    ...['--unshare-all', '--die-with-parent', '--new-session', '--seccomp', String(FILTER_FD)],
    ...['--ro-bind', '/', '/', '--dev', '/dev', '--proc', '/proc'],
    ...['/tmp', ...getOwnFolders()].flatMap((folder) => ['--tmpfs', folder]),
    ...readable.flatMap((path) => ['--ro-bind', path, path]),
    ...(writable === undefined ? [] : ['--bind', writable, writable]),
    ...['--chdir', cwd],
  ];
}

/** The numbers by which Linux knows a kind of processor, and its system call `socket`. */
const ARCHITECTURES: Partial<Record<string, { id: number; socket: number }>> = {
  x64: { id: 0xc000003e, socket: 41 },
  arm64: { id: 0xc00000b7, socket: 198 },
};
const IO_URING_SETUP = 425;
const [LOAD, IF_EQUAL, IF_AT_LEAST, RETURN] = [0x20, 0x15, 0x35, 0x06];
const [ALLOW, REFUSE, KILL] = [0x7fff0000, 0x00050001, 0x80000000];

/**
 * Without a network of its own a program could still reach the sockets that lie among files, and have Docker or the desktop
 * do what it may not. So it gets no sockets at all. Written for the kernel: code, two jumps, and a value in each line.
 */
function toSocketFilter(): Buffer {
  const { id, socket } = ARCHITECTURES[process.arch] ?? { id: 0, socket: 0 };
  const lines = [
    [LOAD, 0, 0, 4],
    [IF_EQUAL, 0, 6, id],
    [LOAD, 0, 0, 0],
    [IF_AT_LEAST, 3, 0, 0x40000000], // The same calls by other numbers.
    [IF_EQUAL, 2, 0, socket],
    [IF_EQUAL, 1, 0, IO_URING_SETUP], // It opens sockets by itself.
    [RETURN, 0, 0, ALLOW],
    [RETURN, 0, 0, REFUSE],
    [RETURN, 0, 0, KILL],
  ] as const;
  const filter = Buffer.alloc(lines.length * 8);
  for (const [index, [code, ifTrue, ifFalse, value]] of lines.entries()) {
    filter.writeUInt16LE(code, index * 8);
    filter.writeUInt8(ifTrue, index * 8 + 2);
    filter.writeUInt8(ifFalse, index * 8 + 3);
    filter.writeUInt32LE(value, index * 8 + 4);
  }
  return filter;
}

/** A later rule counts more than an earlier one. What is not named, such as having the desktop open an app, is refused. */
function toProfile({ readable, writable }: Surroundings): string {
  const paths = (folders: string[]) => folders.map((path) => `(subpath ${JSON.stringify(path)})`).join(' ');
  return [
    '(version 1)',
    '(deny default)',
    '(allow process-exec process-fork sysctl-read file-read* ipc-posix-sem)',
    '(allow signal (target same-sandbox))',
    '(allow mach-lookup (global-name "com.apple.system.opendirectoryd.libinfo"))',
    '(allow file-write* (literal "/dev/null"))',
    ...getOwnFolders().map((folder) => `(deny file-read-data ${paths([folder])})`),
    ...(readable.length > 0 ? [`(allow file-read* ${paths(readable)})`] : []),
    ...(writable === undefined ? [] : [`(allow file-write* (literal ${JSON.stringify(writable)}))`]),
  ].join('\n');
}
