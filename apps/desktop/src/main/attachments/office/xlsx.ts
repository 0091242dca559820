import { atHeight } from './line.ts';
import { followRelation, type PackageFiles, readRelations, readText } from './package-files.ts';
import { formatNumber, isDateFormat, type Sheet, sheetsToMarkdown } from './spreadsheet-values.ts';
import { childElements, findAll, readElements, readXml, textOf, valueOf, type XmlElement } from './xml.ts';

const WORKBOOK = 'xl/workbook.xml';

interface Workbook {
  texts: string[];
  /** By the number of a cell's style. */
  isDateStyle: ReturnType<typeof isDateFormat>[];
  startsIn1904: boolean;
}

export function xlsxToMarkdown(files: PackageFiles): string {
  const workbook = readXml(readText(files, WORKBOOK));
  const relations = readRelations(files, WORKBOOK);
  const startsIn1904 = findAll(workbook, 'workbookPr').some(({ attributes }) => isTrue(attributes.date1904));
  const shared = {
    texts: Array.from(readElements(readText(files, 'xl/sharedStrings.xml'), 'si'), readRichText),
    isDateStyle: readDateStyles(readXml(readText(files, 'xl/styles.xml'))),
    startsIn1904,
  };
  const sheets = findAll(workbook, 'sheet').map((sheet): Sheet => {
    const text = readText(files, followRelation(relations, sheet));
    return {
      name: sheet.attributes.name ?? '',
      rows: Array.from(readElements(text, 'row'), (row) => readRow(row, shared)),
    };
  });
  return sheetsToMarkdown(sheets);
}

function readRow(row: XmlElement, workbook: Workbook): string[] {
  const cells: string[] = [];
  for (const cell of childElements(row)) {
    const text = readCell(cell, workbook);
    if (text) cells[columnOf(cell.attributes.r) ?? cells.length] = text;
  }
  return Array.from(cells, (text) => text ?? '');
}

function readCell(cell: XmlElement, { texts, isDateStyle, startsIn1904 }: Workbook): string {
  const { t: type = 'n', s: style = '0' } = cell.attributes;
  if (type === 'inlineStr') return findAll(cell, 'is').map(readRichText).join('');
  const value = findAll(cell, 'v').map(textOf).join('');
  if (type === 's') return texts[Number(value)] ?? '';
  if (type === 'b') return value === '1' ? 'TRUE' : 'FALSE';
  if (type !== 'n' || value === '' || Number.isNaN(Number(value))) return value;
  return formatNumber(Number(value), isDateStyle[Number(style)] ?? false, startsIn1904);
}

/** Beside a text may stand how it is pronounced. */
function readRichText(element: XmlElement): string {
  return childElements(element)
    .map((child) => {
      if (child.name === 't') return textOf(child);
      return child.name === 'r' ? atHeight(readRichText(child), valueOf(child, 'vertAlign')) : '';
    })
    .join('');
}

function readDateStyles(styles: XmlElement): Workbook['isDateStyle'] {
  const patterns = new Map(
    findAll(styles, 'numFmt').map(({ attributes }) => [attributes.numFmtId, attributes.formatCode]),
  );
  return findAll(styles, 'cellXfs')
    .flatMap(childElements)
    .map(({ attributes: { numFmtId } }) => isDateFormat(Number(numFmtId), patterns.get(numFmtId)));
}

/** "C7" lies in the third column. */
function columnOf(reference?: string): number | undefined {
  const letters = /^[A-Z]{1,3}/.exec(reference ?? '')?.[0];
  if (letters === undefined) return undefined;
  return [...letters].reduce((column, letter) => column * 26 + letter.charCodeAt(0) - 64, 0) - 1;
}

function isTrue(value?: string): boolean {
  return value === '1' || value === 'true';
}
