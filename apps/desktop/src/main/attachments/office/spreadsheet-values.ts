import { toMarkdownTable } from './markdown-table.ts';

export interface Sheet {
  name: string;
  rows: string[][];
  /** By the places of their cells, which carry a mark. */
  remarks: ReadonlyMap<string, string>;
  /** What lies over the cells. */
  drawings: readonly string[];
}

/** What the format of a cell says of its number. */
export interface CellFormat {
  isDate?: boolean | 'duration';
  /** What stands around it, such as "$" or " kg". */
  before?: string;
  after?: string;
  /** A postal code has as many at least. */
  digits?: number;
}

const DAY_MS = 86_400_000;
/** Hours that go on counting after a day. */
const DURATION_FORMAT = 46;
/** The number formats for dates and times that need no pattern. */
const DATE_FORMATS = [14, 15, 16, 17, 18, 19, 20, 21, 22, 45, 47];

export function sheetsToMarkdown(sheets: readonly Sheet[]): string {
  return sheets
    .map(({ name, rows, remarks, drawings }) => {
      const notes = Array.from(remarks, ([place, text]) => `${toRemarkMark(place)}: ${text}`);
      const blocks = [toMarkdownTable(rows), ...notes, ...drawings].filter(Boolean);
      return blocks.length > 0 ? [`## ${name}`, ...blocks].join('\n\n') : '';
    })
    .filter(Boolean)
    .join('\n\n');
}

export function toRemarkMark(place: string): string {
  return `[^${place}]`;
}

/** Dates are numbers too, and only the format of their cell tells. */
export function readFormat(id: number, pattern = ''): CellFormat {
  if (id === DURATION_FORMAT || /\[[hms]+\]/i.test(pattern)) return { isDate: 'duration' };
  const letters = pattern.replaceAll(/"[^"]*"|\\.|\[[^\]]*\]/g, '');
  if (DATE_FORMATS.includes(id) || /[dhmsy]/i.test(letters)) return { isDate: true };
  // The other parts are for numbers below zero, for zero and for texts.
  const [positive = ''] = pattern.split(';');
  const shown = positive.replaceAll(
    /\[\$([^\]-]*)[^\]]*\]|\[[^\]]*\]|[_*].|"([^"]*)"|\\(.)/g,
    (_sign, currency = '', words = '', letter = '') => currency + words + letter,
  );
  const [, before = '', after = ''] = /^([^#0?]*)[#0?](?:.*[#0?])?(.*)$/.exec(shown) ?? [];
  // Percents and thousands are shown as other numbers than the cell holds.
  if (/[,%]/.test(after)) return {};
  return {
    before: before.trimStart(),
    after: after.trimEnd(),
    digits: /^0+$/.test(shown) ? shown.length : 1,
  };
}

export function formatNumber(value: number, format: CellFormat = {}, startsIn1904 = false): string {
  const { isDate, before = '', after = '', digits = 1 } = format;
  if (!isDate || !(value >= 0 && value < 2_958_466)) {
    // A spreadsheet shows no more digits either.
    const number = String(Number(value.toPrecision(15)));
    return before + (/^\d+$/.test(number) ? number.padStart(digits, '0') : number) + after;
  }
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
