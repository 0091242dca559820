const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

const UNITS = [
  { unit: 'y', length: 365 * DAY },
  { unit: 'mo', length: 30 * DAY },
  { unit: 'w', length: 7 * DAY },
  { unit: 'd', length: DAY },
  { unit: 'h', length: HOUR },
  { unit: 'm', length: MINUTE },
];

/** The time since a moment in its largest whole unit: "7m", "2h". */
export function formatAge(moment: number, now: number): string {
  const age = now - moment;
  const largest = UNITS.find(({ length }) => age >= length);
  return largest ? `${Math.floor(age / largest.length)}${largest.unit}` : 'now';
}
