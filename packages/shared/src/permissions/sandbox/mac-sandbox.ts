import { toRealPath } from '../../paths/real-path.ts';
import type { Entrance, Sandbox } from './sandbox.ts';

/**
 * Holds scripts back, which need little. Everyday commands ask a Mac for more than anybody could list, so none of them gets a
 * sandbox there.
 */
export function enterMacSandbox(sandbox: Sandbox): Entrance {
  return { program: '/usr/bin/sandbox-exec', args: ['-p', toProfile(sandbox).join('\n')] };
}

/** A later rule counts more than an earlier one. What is not named, such as having the desktop open an app, is refused. */
function toProfile({ writable, hidden, shown }: Sandbox): string[] {
  return [
    '(version 1)',
    '(deny default)',
    '(allow process-exec process-fork sysctl-read file-read* ipc-posix-sem)',
    '(allow signal (target same-sandbox))',
    '(allow mach-lookup (global-name "com.apple.system.opendirectoryd.libinfo"))',
    '(allow file-write* (literal "/dev/null"))',
    // Rules count for real paths, and "/tmp" is a link.
    ...(hidden.length > 0 ? [`(deny file-read-data ${list('subpath', hidden.map(toRealPath))})`] : []),
    ...(shown.length > 0 ? [`(allow file-read* ${list('subpath', shown)})`] : []),
    ...(writable.length > 0 ? [`(allow file-write* ${list('literal', writable)})`] : []),
  ];
}

function list(kind: 'subpath' | 'literal', paths: string[]): string {
  return paths.map((path) => `(${kind} ${JSON.stringify(path)})`).join(' ');
}
