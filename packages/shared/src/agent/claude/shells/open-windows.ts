import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

/** On Linux, every program with a window is connected to one of these sockets. */
const DISPLAY = /\/(?:\.X11-unix\/X|wayland-)\d+$/;

/** Returns the ids of the processes that can show windows. On Windows, the set is empty. */
export async function listProgramsWithWindows(): Promise<Set<number>> {
  if (process.platform === 'win32') return new Set();
  const text =
    process.platform === 'darwin'
      ? await ask('lsappinfo', 'list') // pid = 815 type="Foreground" flavor=3
      : findClients(await ask('ss', '-xpnH'));
  const pids = text.matchAll(/,pid=(\d+)|\bpid = (\d+) type="Foreground"/g);
  return new Set(Array.from(pids, ([, client, application]) => Number(client ?? application)));
}

/** Returns an empty text if the program is missing, as on small systems without any windows. */
async function ask(program: string, ...args: string[]): Promise<string> {
  const answer = promisify(execFile)(program, args, { maxBuffer: Infinity });
  return (await answer.catch(() => ({ stdout: '' }))).stdout;
}

/**
 * Returns the lines of the programs that are connected to a display. Both ends of a connection are listed, and only the display's
 * end has a name:
 *
 *     u_str ESTAB 0 0 /tmp/.X11-unix/X0 4712 * 4711 users:(("Xorg",pid=702,fd=8))
 *     u_str ESTAB 0 0 * 4711 * 4712 users:(("xeyes",pid=815,fd=3))
 */
function findClients(listing: string): string {
  const sockets = listing.split('\n').map((line) => {
    const [, , , , name = '', id, , otherEnd] = line.split(/\s+/);
    return { line, name, id, otherEnd };
  });
  const ends = new Set(sockets.filter(({ name }) => DISPLAY.test(name)).map(({ otherEnd }) => otherEnd));
  const clients = sockets.filter(({ id }) => ends.has(id));
  return clients.map(({ line }) => line).join('\n');
}
