import { setImmediate as nextTurn } from 'node:timers/promises';

// A conversation of many megabytes is one answer. Made into a text at once, it would hold up the host, and the page that reads it.

/** Shorter lists travel with the rest. */
const LONG = 200;
/** How long making one part may take, about. */
const PART_MS = 4;

interface LongList {
  items: unknown[];
  /** The record without its list. */
  rest?: object;
  /** The name that the list has in the record. Absent when it is the value itself. */
  field?: string;
}

/** Finds the longest list of a value, if it has a long one. */
export function findLongList(value: unknown): LongList | undefined {
  if (Array.isArray(value)) return value.length < LONG ? undefined : { items: value };
  if (typeof value !== 'object' || value === null || ArrayBuffer.isView(value)) return undefined;
  let longest: { items: unknown[]; field: string } | undefined;
  for (const [field, items] of Object.entries(value)) {
    if (Array.isArray(items) && items.length >= (longest?.items.length ?? LONG)) longest = { items, field };
  }
  return longest && { ...longest, rest: { ...value, [longest.field]: undefined } };
}

/** Sends a list in parts that are as large as the time allows. Between them others have their turn. */
export async function inParts(items: unknown[], send: (part: unknown[]) => Promise<void>): Promise<void> {
  const sent: Promise<void>[] = [];
  let length = 4;
  for (let start = 0; start < items.length;) {
    const part = items.slice(start, start + length);
    const startedAt = performance.now();
    const answer = send(part);
    const isTooLong = performance.now() - startedAt > PART_MS;
    answer.catch(() => {}); // Whoever waits for all of them hears of it.
    sent.push(answer);
    await nextTurn();
    start += part.length;
    length = isTooLong ? Math.ceil(length / 2) : length * 2;
  }
  await Promise.all(sent);
}
