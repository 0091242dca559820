import { toMarkdownTable } from './markdown-table.ts';

export interface Sheet {
  name: string;
  rows: string[][];
}

const DAY_MS = 86_400_000;
/** Hours that go on counting after a day. */
const DURATION_FORMAT = 46;
/** The number formats for dates and times that need no pattern. */
const DATE_FORMATS = [14, 15, 16, 17, 18, 19, 20, 21, 22, 45, 47];

export function sheetsToMarkdown(sheets: readonly Sheet[]): string {
  const tables = sheets.map(({ name, rows }) => ({ name, table: toMarkdownTable(rows) }));
  return tables
    .filter(({ table }) => table)
    .map(({ name, table }) => `## ${name}\n\n${table}`)
    .join('\n\n');
}

/** Dates are numbers too, and only the format of their cell tells. */
export function isDateFormat(id: number, pattern = ''): boolean | 'duration' {
  if (id === DURATION_FORMAT || /\[[hms]+\]/i.test(pattern)) return 'duration';
  const letters = pattern.replaceAll(/"[^"]*"|\\.|\[[^\]]*\]/g, '');
  return DATE_FORMATS.includes(id) || /[dhmsy]/i.test(letters);
}

export function formatNumber(value: number, isDate: boolean | 'duration', startsIn1904: boolean): string {
  // A spreadsheet shows no more digits either.
  if (!isDate || !(value >= 0 && value < 2_958_466)) return String(Number(value.toPrecision(15)));
  const seconds = Math.round(value * 86_400);
  if (isDate === 'duration') {
    const parts = [seconds / 3600, (seconds / 60) % 60, seconds % 60];
    return parts.map((part) => String(Math.floor(part)).padStart(2, '0')).join(':');
  }
  const [date = '', time = ''] = new Date(firstDay(value, startsIn1904) + seconds * 1000)
    .toISOString()
    .slice(0, 19)
    .split('T');
  if (value < 1) return time;
  return time === '00:00:00' ? date : `${date} ${time}`;
}

/** Spreadsheets count a 29 February 1900, which there was not. */
function firstDay(value: number, startsIn1904: boolean): number {
  if (startsIn1904) return Date.UTC(1904, 0, 1);
  return Date.UTC(1899, 11, 30) + (value < 60 ? DAY_MS : 0);
}
