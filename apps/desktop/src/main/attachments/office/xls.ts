import { readSharedTexts } from './shared-texts.ts';
import { formatNumber, isDateFormat, type Sheet, sheetsToMarkdown } from './spreadsheet-values.ts';

/** The kinds of records that say something of cells. */
const BEGIN = 0x0809;
const CONTINUATION = 0x3c;
const FORMAT = 0x041e;
const STYLE = 0xe0;
const SHEET = 0x85;
const SHARED_TEXTS = 0xfc;
const STARTS_IN_1904 = 0x22;
const ENCRYPTION = 0x2f;
const SHARED_TEXT = 0xfd;
const TEXT = 0x0204;
const NUMBER = 0x0203;
const SHORT_NUMBER = 0x027e;
const SHORT_NUMBERS = 0xbd;
const FORMULA = 0x06;
const FORMULA_TEXT = 0x0207;
const TRUTH = 0x0205;

const EXCEL_97 = 0x0600;

interface Piece {
  type: number;
  data: Buffer;
  position: number;
}

/** Reads a spreadsheet of Excel 97 to 2003. */
export function xlsToMarkdown(workbook: Buffer): string {
  const pieces = [...readPieces(workbook)];
  const dataOf = (type: number) => pieces.filter((piece) => piece.type === type).map(({ data }) => data);
  if (pieces[0]?.type !== BEGIN || pieces[0].data.readUInt16LE() !== EXCEL_97) {
    throw new Error('It comes from a version of Excel before 97');
  }
  if (dataOf(ENCRYPTION).length > 0) throw new Error('It is protected by a password');

  const patterns = new Map(dataOf(FORMAT).map((data) => [data.readUInt16LE(), readLongText(data, 2)]));
  const isDateStyle = dataOf(STYLE).map((data) => {
    const format = data.readUInt16LE(2);
    return isDateFormat(format, patterns.get(format));
  });
  const startsIn1904 = dataOf(STARTS_IN_1904)[0]?.readUInt16LE() === 1;
  const texts = readSharedTexts(collectSharedTexts(pieces));
  const format = (value: number, style: number) =>
    formatNumber(value, isDateStyle[style] ?? false, startsIn1904);
  const sheets = dataOf(SHEET).map((data): Sheet => {
    const start = pieces.findIndex(({ position }) => position === data.readUInt32LE());
    const end = pieces.findIndex(({ type }, index) => index > start && type === BEGIN);
    const cells = start < 0 ? [] : pieces.slice(start, end < 0 ? undefined : end);
    return { name: readShortText(data, 6), rows: readRows(cells, texts, format) };
  });
  return sheetsToMarkdown(sheets);
}

function* readPieces(workbook: Buffer): Generator<Piece> {
  for (let position = 0; position + 4 <= workbook.length;) {
    const start = position + 4;
    const end = start + workbook.readUInt16LE(position + 2);
    yield { type: workbook.readUInt16LE(position), data: workbook.subarray(start, end), position };
    position = end;
  }
}

function collectSharedTexts(pieces: readonly Piece[]): Buffer[] {
  const start = pieces.findIndex(({ type }) => type === SHARED_TEXTS);
  if (start < 0) return [];
  const end = pieces.findIndex(({ type }, index) => index > start && type !== CONTINUATION);
  return pieces.slice(start, end < 0 ? undefined : end).map(({ data }) => data);
}

function readRows(
  pieces: readonly Piece[],
  texts: readonly string[],
  format: (value: number, style: number) => string,
): string[][] {
  const rows: string[][] = [];
  let formulaCell: [row: number, column: number] = [0, 0];
  const put = (row: number, column: number, text: string) => ((rows[row] ??= [])[column] = text);

  for (const { type, data } of pieces) {
    if (type === FORMULA_TEXT) put(...formulaCell, readLongText(data, 0));
    if (data.length < 6) continue;
    const [row, column, style] = [data.readUInt16LE(0), data.readUInt16LE(2), data.readUInt16LE(4)];
    if (type === SHARED_TEXT) put(row, column, texts[data.readUInt32LE(6)] ?? '');
    if (type === TEXT) put(row, column, readLongText(data, 6));
    if (type === NUMBER) put(row, column, format(data.readDoubleLE(6), style));
    if (type === SHORT_NUMBER) put(row, column, format(readShortNumber(data.readInt32LE(6)), style));
    // The second byte says whether it is an error.
    if (type === TRUTH && data[7] === 0) put(row, column, data[6] ? 'TRUE' : 'FALSE');
    if (type === FORMULA) {
      formulaCell = [row, column];
      // A result that is no number ends so, and a text follows in a record of its own.
      if (data.readUInt16LE(12) !== 0xffff) put(row, column, format(data.readDoubleLE(6), style));
      else if (data[6] === 1) put(row, column, data[8] ? 'TRUE' : 'FALSE');
    }
    if (type === SHORT_NUMBERS) {
      for (let start = 4, index = column; start + 8 <= data.length; start += 6, index++) {
        const value = readShortNumber(data.readInt32LE(start + 2));
        put(row, index, format(value, data.readUInt16LE(start)));
      }
    }
  }
  return Array.from(rows, (row = []) => Array.from(row, (text) => text ?? ''));
}

/** Two bits say how the others are meant: a whole number or the upper half of one with a point, and both in hundredths. */
function readShortNumber(bits: number): number {
  const half = Buffer.alloc(8);
  half.writeInt32LE(bits & ~3, 4);
  const value = bits & 2 ? bits >> 2 : half.readDoubleLE();
  return bits & 1 ? value / 100 : value;
}

function readLongText(data: Buffer, start: number): string {
  return readLetters(data, start + 3, data.readUInt16LE(start), data.readUInt8(start + 2));
}

function readShortText(data: Buffer, start: number): string {
  return readLetters(data, start + 2, data.readUInt8(start), data.readUInt8(start + 1));
}

function readLetters(data: Buffer, start: number, length: number, flags: number): string {
  const isWide = (flags & 1) === 1;
  const letters = data.subarray(start, start + length * (isWide ? 2 : 1));
  return letters.toString(isWide ? 'utf16le' : 'latin1');
}
