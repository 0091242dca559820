// A day has no time and no zone. Only its text, as in "2026-01-30", goes from one place to another: a `Date` that one reads
// in UTC and the next in the local zone is the day before for people in New York.

/** Gives the day that a moment belongs to where the user is. */
export function toDayText(moment: Date): string {
  const year = String(moment.getFullYear()).padStart(4, '0');
  const [month, day] = [moment.getMonth() + 1, moment.getDate()].map((part) => String(part).padStart(2, '0'));
  return `${year}-${month}-${day}`;
}

/** Gives the local beginning of a day. A time behind it does not count. */
export function readDayText(text: string): Date | undefined {
  const [dayText = '', ...parts] = /^(\d{4})-(\d{2})-(\d{2})(?=T|$)/.exec(text) ?? [];
  const [year = 0, month = 0, day = 0] = parts.map(Number);
  const moment = new Date(year, month - 1, day);
  // No calendar has a February 30.
  return dayText && toDayText(moment) === dayText ? moment : undefined;
}

const LONG = new Intl.DateTimeFormat('en-US', { dateStyle: 'long' });
const SHORT = new Intl.DateTimeFormat('en-US', {
  weekday: 'short',
  month: 'short',
  day: 'numeric',
  year: 'numeric',
});

/** As in "January 30, 2026". */
export const formatDay = (day: Date) => LONG.format(day);
/** As in "Fri, Jan 30, 2026". */
export const formatDayWithWeekday = (day: Date) => SHORT.format(day);
