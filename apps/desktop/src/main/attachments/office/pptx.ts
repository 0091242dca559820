import { readDrawing } from './drawing.ts';
import { readFormula } from './formula.ts';
import { Line, type Look } from './line.ts';
import { toMarkdownTable } from './markdown-table.ts';
import { followRelation, listRelated, type PackageFiles, readRelations, readText } from './package-files.ts';
import { childElements, findAll, readXml, textOf, type XmlElement } from './xml.ts';

const PRESENTATION = 'ppt/presentation.xml';
/** What stands around the notes of a slide: its picture, the number of the page, and more that no speaker has written. */
const MARGINS = ['sldImg', 'sldNum', 'dt', 'hdr', 'ftr'];

export function pptxToMarkdown(files: PackageFiles): string {
  const relations = readRelations(files, PRESENTATION);
  const slides = findAll(readXml(readText(files, PRESENTATION)), 'sldId');
  return slides
    .map((slide, index) => describeSlide(files, followRelation(relations, slide), index + 1))
    .join('\n\n');
}

function describeSlide(files: PackageFiles, path: string, number: number): string {
  const relations = readRelations(files, path);
  const open = (type: string) =>
    listRelated(relations, type).map((related) => readXml(readText(files, related)));
  const read = (element: XmlElement) =>
    readBlocks(element, (drawing) => readDrawing(files, relations, drawing));
  const notes = open('notesSlide')
    .flatMap((page) => findAll(page, 'sp'))
    .filter(
      (shape) => !findAll(shape, 'ph').some(({ attributes }) => MARGINS.includes(attributes.type ?? '')),
    )
    .flatMap(read);
  const comments = open('comments')
    .flatMap((list) => findAll(list, 'cm'))
    .map((comment) => findAll(comment, 'text').map(textOf).join(''));
  return [
    `## Slide ${number}`,
    ...read(readXml(readText(files, path))),
    ...(notes.length > 0 ? ['Notes:', ...notes] : []),
    ...(comments.length > 0 ? ['Comments:', ...comments] : []),
  ].join('\n\n');
}

/** Gives the paragraphs, tables and drawings of a slide, in their order. */
function readBlocks(element: XmlElement, toText: (drawing: XmlElement) => string): string[] {
  return childElements(element)
    .flatMap((child) => {
      if (child.name === 'p') return readParagraph(child);
      if (child.name === 'tbl') {
        const readCell = (cell: XmlElement) => readBlocks(cell, toText).join('\n');
        return toMarkdownTable(findAll(child, 'tr').map((row) => findAll(row, 'tc').map(readCell)));
      }
      // Stands beside the same content for older programs.
      return child.name === 'Fallback' ? [] : [toText(child), ...readBlocks(child, toText)];
    })
    .filter((block) => block.trim());
}

function readParagraph(paragraph: XmlElement): string {
  const line = new Line();
  readLine(paragraph, {}, line);
  return line.toString();
}

function readLine(element: XmlElement, look: Look, line: Line): void {
  for (const child of childElements(element)) {
    if (child.name === 'br') line.add('\n');
    else if (child.name === 't') line.add(textOf(child), look);
    else if (child.name === 'oMath') line.add(readFormula(child));
    else if (child.name !== 'Fallback') readLine(child, readHeight(child) ?? look, line);
  }
}

/** Tells how far above or below the line a piece of text stands. */
function readHeight(piece: XmlElement): Look | undefined {
  const properties = childElements(piece).find(({ name }) => name === 'rPr');
  const distance = Number(properties?.attributes.baseline ?? 0);
  return distance ? { height: distance > 0 ? 'superscript' : 'subscript' } : undefined;
}
