import { parseDate } from 'chrono-node';
import { startOfToday } from 'date-fns';

/** Finds the date that people mean by "tomorrow" or "friday". That is the next one, unless they speak of the last one. */
export function readDate(text: string): Date | undefined {
  const forwardDate = !/\b(?:last|past|previous)\b/i.test(text);
  // Seen from the afternoon, today's own date would be over, and mean the one in a year.
  return parseDate(text, startOfToday(), { forwardDate }) ?? undefined;
}
