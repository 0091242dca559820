import type { ElementContent, Root } from 'hast';
import { splitIntoBlocks } from './streaming-blocks.ts';

/** A paragraph, a list, a heading or the like, and the key by which it stays the same one while the text grows. */
export interface MarkdownPiece {
  key: string;
  node: ElementContent;
}

/** The pieces of one block of a text that is arriving. */
export function toPieces(tree: Root, block: number): MarkdownPiece[] {
  return withoutBlanks(tree).map((node, index) => ({ key: `${block}-${index}`, node }));
}

/** Cuts a text that has been parsed as a whole. The keys are those that its pieces had while it arrived. */
export function cutIntoPieces(tree: Root, text: string): MarkdownPiece[] {
  const starts = splitIntoBlocks(text).map(({ start }) => start);
  let block = 0;
  let index = 0;
  return withoutBlanks(tree).map((node) => {
    const offset = node.position?.start.offset ?? 0;
    for (; (starts[block + 1] ?? Infinity) <= offset; block++) index = 0;
    return { key: `${block}-${index++}`, node };
  });
}

function withoutBlanks({ children }: Root): ElementContent[] {
  return children.filter(
    (node): node is ElementContent =>
      node.type === 'element' || (node.type === 'text' && node.value.trim() !== ''),
  );
}
