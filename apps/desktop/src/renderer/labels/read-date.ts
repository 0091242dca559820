import { parseDate } from 'chrono-node';

/** Finds the date that people mean by "tomorrow" or "next friday". */
export function readDate(text: string): Date | undefined {
  return parseDate(text) ?? undefined;
}
