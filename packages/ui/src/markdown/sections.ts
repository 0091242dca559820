import type { MarkdownPiece } from './pieces.ts';

export interface MarkdownSection {
  /** "section-" and a number. */
  id: string;
  depth: number;
  heading: MarkdownPiece;
  body: Outline;
}

export type Outline = (MarkdownPiece | MarkdownSection)[];

/** Puts what follows a heading into its section, up to the next heading that is as large. */
export function wrapHeadingSections(pieces: MarkdownPiece[]): Outline {
  const outline: Outline = [];
  const open: MarkdownSection[] = [];
  const all: MarkdownSection[] = [];
  for (const piece of pieces) {
    const depth = getHeadingLevel(piece);
    while (depth && open.length > 0 && open.at(-1)!.depth >= depth) open.pop();
    const parent = open.at(-1)?.body ?? outline;
    if (depth) {
      const section: MarkdownSection = { id: '', depth, heading: piece, body: [] };
      parent.push(section);
      open.push(section);
      all.push(section);
    } else parent.push(piece);
  }
  // The smallest headings get the first numbers.
  const numbered = all.toSorted((a, b) => b.depth - a.depth);
  for (const [index, section] of numbered.entries()) section.id = `section-${index + 1}`;
  return outline;
}

function getHeadingLevel({ node }: MarkdownPiece): number {
  return node.type === 'element' && /^h[1-6]$/.test(node.tagName) ? Number(node.tagName[1]) : 0;
}
