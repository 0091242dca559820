import { toMarkdownTable } from './markdown-table.ts';
import { childElements, findAll, readXml, type XmlElement } from './xml.ts';

const MOST_JOINED_CELLS = 100;

/** Writes the plain HTML of a converted text document as Markdown. Pictures are left out. */
export function htmlToMarkdown(html: string): string {
  return toBlocks(readXml(html)).join('\n\n');
}

function toBlocks({ children }: XmlElement): string[] {
  const blocks: string[] = [];
  let line = '';
  const endLine = () => {
    if (line.trim()) blocks.push(line.trim());
    line = '';
  };
  for (const child of children) {
    const inner = typeof child === 'string' ? undefined : toInnerBlocks(child);
    if (inner) {
      endLine();
      blocks.push(...inner);
    } else {
      line += toInline(child);
    }
  }
  endLine();
  return blocks;
}

/** Gives nothing for what is part of a line. */
function toInnerBlocks(element: XmlElement): string[] | undefined {
  const { name } = element;
  if (/^h[1-6]$/.test(name)) {
    const text = toBlocks(element).join(' ');
    return text ? [`${'#'.repeat(Number(name[1]))} ${text}`] : [];
  }
  if (name === 'p') return toBlocks(element);
  if (name === 'table') return [toMarkdownTable(findAll(element, 'tr').map(toCells))];
  if (name !== 'ul' && name !== 'ol') return undefined;
  const items = childElements(element).map((item, index) => {
    const mark = name === 'ul' ? '- ' : `${index + 1}. `;
    return (
      mark +
      toBlocks(item)
        .join('\n')
        .replaceAll('\n', `\n${' '.repeat(mark.length)}`)
    );
  });
  return [items.join('\n')];
}

function toCells(row: XmlElement): string[] {
  return childElements(row).flatMap((cell) => {
    const width = Math.min(Number(cell.attributes.colspan ?? 1), MOST_JOINED_CELLS);
    return [toBlocks(cell).join('\n'), ...Array.from({ length: width - 1 }, () => '')];
  });
}

function toInline(part: XmlElement | string): string {
  if (typeof part === 'string') return part;
  const text = part.children.map(toInline).join('');
  const { name, attributes } = part;
  if (name === 'br') return '\n';
  if (!text.trim()) return text;
  if (name === 'strong') return `**${text}**`;
  if (name === 'em') return `*${text}*`;
  if (name === 's') return `~~${text}~~`;
  // A note leads to its text within the document, and back.
  const isLink = name === 'a' && attributes.href && !attributes.href.startsWith('#');
  return isLink ? `[${text}](${attributes.href})` : text;
}
