import { countSessions } from './batch-changes.ts';

/** Asks once, whatever the sessions hold. */
export function confirmBatchDeletion(count: number): Promise<boolean> {
  return window.windowBridge.showDeleteSessionConfirmation(countSessions(count));
}
