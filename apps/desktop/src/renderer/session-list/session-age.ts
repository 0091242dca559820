const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

const UNITS = [
  { short: 'y', unit: 'year', length: 365 * DAY },
  { short: 'mo', unit: 'month', length: 30 * DAY },
  { short: 'w', unit: 'week', length: 7 * DAY },
  { short: 'd', unit: 'day', length: DAY },
  { short: 'h', unit: 'hour', length: HOUR },
  { short: 'm', unit: 'minute', length: MINUTE },
  { short: 's', unit: 'second', length: SECOND },
] as const;

const words = new Intl.RelativeTimeFormat('en');

/** The time since a moment in its largest whole unit: "7m", "2h". */
export function formatAge(moment: number, now: number): string {
  const age = measure(moment, now);
  return age ? `${age.count}${age.short}` : 'now';
}

/** The same in words: "7 minutes ago". */
export function describeAge(moment: number, now: number): string {
  const age = measure(moment, now);
  return age ? words.format(-age.count, age.unit) : 'just now';
}

function measure(moment: number, now: number) {
  const age = now - moment;
  const largest = UNITS.find(({ length }) => age >= length);
  return largest && { ...largest, count: Math.floor(age / largest.length) };
}
