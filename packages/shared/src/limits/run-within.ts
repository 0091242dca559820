import { runInNewContext } from 'node:vm';

/**
 * Runs work that a foreign pattern or schedule can draw out, and breaks it off when the time is over. Gives whether it was
 * done. What it has put down by then stays, so it should change nothing else.
 */
export function runWithin(milliseconds: number, work: () => void): boolean {
  try {
    runInNewContext('work()', { work }, { timeout: milliseconds });
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ERR_SCRIPT_EXECUTION_TIMEOUT') throw error;
    return false;
  }
}
