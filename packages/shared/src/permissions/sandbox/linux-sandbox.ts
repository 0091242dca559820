import { existsSync, realpathSync, statSync } from 'node:fs';
import { NETWORK_SOCKETS, toCallFilter } from './call-filter.ts';
import { type Entrance, FILTER_FD, type Sandbox } from './sandbox.ts';

/** Only the user's own files are his in there, and SSH wants these to be root's. */
const FOREIGN_SETTINGS = '/etc/ssh/ssh_config.d';
/** A pipe can be written to also where no file can. Through this one, root would shut the computer down. */
const PIPE_TO_INIT = '/run/initctl';

/** A later option counts more than an earlier one. */
export function enterLinuxSandbox({ cwd, writable, hidden, shown, reach, isAlone }: Sandbox): Entrance {
  const covered = [process.getuid?.() === 0 ? PIPE_TO_INIT : FOREIGN_SETTINGS].filter(isRealPath);
  const filter = reach === 'services' ? undefined : toCallFilter(isAlone ? [] : NETWORK_SOCKETS);
  const args = [
    // Without users of its own, a program could enter others of this user through `/proc`, and write from there.
    ...(isAlone ? ['--unshare-all', '--new-session'] : ['--unshare-user', '--unshare-pid', '--unshare-ipc']),
    ...(reach === 'nobody' && !isAlone ? ['--unshare-net'] : []),
    // Root would keep its rights, and make everything writable again.
    ...['--die-with-parent', '--cap-drop', 'ALL'],
    ...['--ro-bind', '/', '/', '--dev', '/dev'],
    // With the `/proc` of all, `ps` lists everything.
    ...(isAlone ? ['--proc', '/proc'] : []),
    ...[...hidden, ...covered].flatMap(hide),
    // Some may have been removed just now.
    ...shown.flatMap((path) => ['--ro-bind-try', path, path]),
    ...hidden.filter((path) => path !== '/tmp' && isFolder(path)).flatMap((path) => ['--remount-ro', path]),
    ...writable.filter(isRealPath).flatMap((path) => ['--bind', path, path]),
    ...(filter ? ['--seccomp', String(FILTER_FD)] : []),
    ...['--chdir', cwd, '--'],
  ];
  return { program: 'bwrap', args, ...(filter && { filter }) };
}

/** A file is empty in there. Programs would stumble over settings that they may not open. */
function hide(path: string): string[] {
  return isFolder(path) ? ['--tmpfs', path] : ['--dev-bind', '/dev/null', path];
}

function isFolder(path: string): boolean {
  return statSync(path, { throwIfNoEntry: false })?.isDirectory() === true;
}

function isRealPath(path: string): boolean {
  return existsSync(path) && realpathSync(path) === path;
}
