import { createHash } from 'node:crypto';
import type { QueuedMessageItem } from '#contract';
import { readOwnMarks, setOwnMark } from '../own-marks.ts';

// Of the messages that wait in sessions, those that were written here go on by themselves after a restart.

export function markAsOwn(message: QueuedMessageItem): void {
  setOwnMark(keyOf(message), fingerprintOf(message));
}

export function isOwn(message: QueuedMessageItem): boolean {
  return readOwnMarks()[keyOf(message)] === fingerprintOf(message);
}

export function forgetMark(message: QueuedMessageItem): void {
  setOwnMark(keyOf(message), undefined);
}

function keyOf({ id }: QueuedMessageItem): string {
  return `message:${id}`;
}

function fingerprintOf({ content, storedAttachments, options }: QueuedMessageItem): string {
  return createHash('sha256')
    .update(JSON.stringify([content, storedAttachments, options]))
    .digest('hex');
}
