// On Windows other programs, virus scanners and sync clients above all, hold a file for a moment. Nobody can replace it
// meanwhile, and often nobody can read it.

const MOST_TRIES = 10;
/** To replace a held file is refused as if it were forbidden. */
const HELD = ['EBUSY', 'EPERM', 'EACCES'];

/** Says how long to wait before another try. Gives nothing when that would not help. */
export function getPauseMs(error: unknown, tries: number, codes = HELD): number | undefined {
  const { code = '' } = error as NodeJS.ErrnoException;
  const isHeld = process.platform === 'win32' && codes.includes(code);
  return isHeld && tries < MOST_TRIES ? tries * 10 : undefined;
}

/** Those that nobody has let go in time, with what was tried: one that can be read may still not be replaced. */
const heldFiles = new Set<string>();

/**
 * Does something with a file as soon as nobody holds it. The whole host stands still for as long, so it waits only once for one
 * that stays held: what people type is saved at each of their pauses.
 * @param codes how the system says that it is held
 */
export function whenFree<Result>(path: string, act: () => Result, codes = HELD): Result {
  const key = `${codes} ${path}`;
  for (let tries = 1; ; tries++) {
    try {
      const result = act();
      heldFiles.delete(key);
      return result;
    } catch (error) {
      const pauseMs = heldFiles.has(key) ? undefined : getPauseMs(error, tries, codes);
      if (tries === MOST_TRIES) heldFiles.add(key);
      if (pauseMs === undefined) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, pauseMs);
    }
  }
}
