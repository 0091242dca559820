import { toMarkdownTable } from './markdown-table.ts';
import { followRelation, type PackageFiles, readRelations, readText } from './package-files.ts';
import { childElements, findAll, readXml, textOf, type XmlElement } from './xml.ts';

const PRESENTATION = 'ppt/presentation.xml';

export function pptxToMarkdown(files: PackageFiles): string {
  const relations = readRelations(files, PRESENTATION);
  const slides = findAll(readXml(readText(files, PRESENTATION)), 'sldId');
  return slides
    .map((slide, index) => describeSlide(files, followRelation(relations, slide), index + 1))
    .join('\n\n');
}

function describeSlide(files: PackageFiles, path: string, number: number): string {
  const notes = [...readRelations(files, path).values()]
    .filter(({ type }) => type === 'notesSlide')
    .flatMap((relation) => findAll(readXml(readText(files, relation.path)), 'sp'))
    // The others hold the number of the page, the date and a picture of the slide.
    .filter((shape) => findAll(shape, 'ph').some(({ attributes }) => attributes.type === 'body'))
    .flatMap(readBlocks);
  return [
    `## Slide ${number}`,
    ...readBlocks(readXml(readText(files, path))),
    ...(notes.length > 0 ? ['Notes:', ...notes] : []),
  ].join('\n\n');
}

/** Gives the paragraphs and tables of a slide, in their order. */
function readBlocks(element: XmlElement): string[] {
  return childElements(element)
    .flatMap((child) => {
      if (child.name === 'p') return readParagraph(child);
      if (child.name === 'tbl') return toMarkdownTable(findAll(child, 'tr').map(readTableRow));
      // Stands beside the same content for older programs.
      return child.name === 'Fallback' ? [] : readBlocks(child);
    })
    .filter((block) => block.trim());
}

function readTableRow(row: XmlElement): string[] {
  return findAll(row, 'tc').map((cell) => readBlocks(cell).join('\n'));
}

function readParagraph(paragraph: XmlElement): string {
  return childElements(paragraph)
    .map((part) => (part.name === 'br' ? '\n' : findAll(part, 't').map(textOf).join('')))
    .join('');
}
