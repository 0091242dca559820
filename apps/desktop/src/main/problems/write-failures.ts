import { reasonOf } from '@zentrove/core/text/reason-of';

/** Says in plain words why something could not be written, and what helps. */
export function describeWriteFailure(error: unknown): string {
  for (let cause = error; cause instanceof Error; cause = cause.cause) {
    const reason = 'code' in cause && REASONS[String(cause.code)];
    if (reason) return reason;
  }
  return reasonOf(error);
}

const READ_ONLY = 'The disk can only be read. Make it writable again.';
const NOT_ALLOWED =
  process.platform === 'win32'
    ? 'Another program has the file open, or Zentrove may not write there. Close that program, or change the permissions of the folder.'
    : 'Zentrove may not write there. Change the permissions of the folder.';

const REASONS: Partial<Record<string, string>> = {
  ENOSPC: 'The disk is full. Delete something that you no longer need.',
  EDQUOT: 'Your share of the disk is used up. Delete something that you no longer need.',
  EROFS: READ_ONLY,
  EACCES: NOT_ALLOWED,
  EPERM: NOT_ALLOWED,
  EBUSY: NOT_ALLOWED,
  EIO: 'The disk reports a fault. Check whether it is connected well.',
  ENOENT: 'The folder is gone. Connect its drive again, or put it back.',
};
