import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

/** Every program with a window is connected to one of these sockets. */
const DISPLAY = /\/(?:\.X11-unix\/X|wayland-)\d+$/;

/** Returns the ids of the processes that can show windows on Linux. On other systems, the set is empty. */
export async function listProgramsWithWindows(): Promise<Set<number>> {
  if (process.platform !== 'linux') return new Set();
  const listing = promisify(execFile)('ss', ['-xpnH'], { maxBuffer: Infinity });
  const { stdout } = await listing.catch(() => ({ stdout: '' })); // Small systems have no `ss`, and no windows either.
  // Both ends of a connection are listed, and only the display's end has a name:
  //   u_str ESTAB 0 0 /tmp/.X11-unix/X0 4712 * 4711 users:(("Xorg",pid=702,fd=8))
  //   u_str ESTAB 0 0 * 4711 * 4712 users:(("xeyes",pid=815,fd=3))
  const sockets = stdout.split('\n').map((line) => {
    const [, , , , name = '', id, , otherEnd] = line.split(/\s+/);
    return { line, name, id, otherEnd };
  });
  const ends = new Set(sockets.filter(({ name }) => DISPLAY.test(name)).map(({ otherEnd }) => otherEnd));
  const lines = sockets.filter(({ id }) => ends.has(id)).map(({ line }) => line);
  return new Set(Array.from(lines.join('').matchAll(/,pid=(\d+)/g), ([, pid]) => Number(pid)));
}
