import { type Context, createContext, runInContext } from 'node:vm';

/** Kept, since a new one takes milliseconds: all schedules of all workspaces are tried at the same moment. */
let context: Context | undefined;

/**
 * Runs work that a foreign pattern or schedule can draw out, and breaks it off when the time is over. Gives whether it was
 * done. What it has put down by then stays, so it should change nothing else, and bear to begin anew.
 */
export function runWithin(milliseconds: number, work: () => void): boolean {
  for (let timeout = milliseconds; ; timeout *= 2) {
    const before = process.cpuUsage();
    try {
      runInContext('work()', Object.assign((context ??= createContext()), { work }), { timeout });
      return true;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ERR_SCRIPT_EXECUTION_TIMEOUT') throw error;
    }
    // On a busy computer the clock runs on while others have the processor, which is no fault of the work.
    const { user, system } = process.cpuUsage(before);
    if ((user + system) / 1000 > milliseconds / 2) return false;
  }
}
