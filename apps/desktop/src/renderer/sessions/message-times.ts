import type { Message, Session } from '#contract';

/** So far apart may a window's sending or showing of an entry be from the host's storing of it. */
const SAME_MOMENT_WITHIN_MS = 5000;

/** Gives a time for an entry at the end. Transcripts are ordered by it, and the last one may be of a clock that is ahead. */
export function getNextTime({ messages }: Session): number {
  return Math.max(Date.now(), (messages.at(-1)?.timestamp ?? 0) + 1);
}

/** Whether the window's copy of an entry and the host's may be of one age. */
export function isSameMoment(one: Message, other: Message): boolean {
  return Math.abs(one.timestamp - other.timestamp) < SAME_MOMENT_WITHIN_MS;
}
