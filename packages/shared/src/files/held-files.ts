// On Windows other programs, virus scanners and sync clients above all, hold a file for a moment. Nobody can replace it
// meanwhile.

const MOST_TRIES = 10;

/** Says how long to wait before a file is replaced again after so many tries. Gives nothing when that would not help. */
export function getPauseMs(error: unknown, tries: number): number | undefined {
  const { code = '' } = error as NodeJS.ErrnoException;
  const isHeld = process.platform === 'win32' && ['EPERM', 'EACCES', 'EBUSY'].includes(code);
  return isHeld && tries < MOST_TRIES ? tries * 10 : undefined;
}

/** Those that nobody has let go in time. */
const heldFiles = new Set<string>();

/**
 * Replaces a file as soon as nobody holds it. The whole host stands still for as long, so it waits only once for one that stays
 * held: what people type is saved at each of their pauses.
 */
export function replaceWhenFree(path: string, replace: () => void): void {
  for (let tries = 1; ; tries++) {
    try {
      replace();
      heldFiles.delete(path);
      return;
    } catch (error) {
      const pauseMs = heldFiles.has(path) ? undefined : getPauseMs(error, tries);
      if (tries === MOST_TRIES) heldFiles.add(path);
      if (pauseMs === undefined) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, pauseMs);
    }
  }
}
