import type { Element, Root } from 'hast';
import { closeMarks } from './close-marks.ts';
import { MAX_SHORT_LENGTH, parseBesidePage } from './parse-beside-page.ts';
import { parseMarkdown } from './parse-markdown.ts';
import { toPieces, type MarkdownPiece } from './pieces.ts';
import { splitIntoBlocks, type MarkdownBlock } from './streaming-blocks.ts';

interface ReadBlock {
  text: string;
  isOpen: boolean;
  pieces: MarkdownPiece[];
}

/** Reads a text again and again while it arrives, and each time parses only what is new. */
export class ArrivingMarkdown {
  readonly #onParsed: () => void;
  #blocks: ReadBlock[] = [];
  #isBusy = false;

  /** @param onParsed told when a long block has been parsed beside the page, and can be read */
  constructor(onParsed: () => void) {
    this.#onParsed = onParsed;
  }

  get hasRead(): boolean {
    return this.#blocks.length > 0;
  }

  read(text: string): MarkdownPiece[] {
    const blocks = splitIntoBlocks(text);
    const last = blocks.at(-1);
    if (last && !last.openCode) last.text = closeMarks(last.text);
    this.#blocks = blocks.map((block, index) => {
      const known = this.#blocks[index];
      const isOpen = block.openCode !== undefined;
      if (known?.text === block.text && known.isOpen === isOpen) return known;
      if (!known || isOpen || block.text.length <= MAX_SHORT_LENGTH) return readBlock(block, index);
      void this.#readLater(block, index);
      return known;
    });
    return this.#blocks.flatMap(({ pieces }) => pieces);
  }

  /** A long table or list stays as it was until it has been parsed with its new end. */
  async #readLater({ text }: MarkdownBlock, index: number) {
    if (this.#isBusy) return;
    this.#isBusy = true;
    try {
      const pieces = toPieces(await parseBesidePage(text), index);
      if (index < this.#blocks.length)
        this.#blocks = this.#blocks.with(index, { text, isOpen: false, pieces });
    } finally {
      this.#isBusy = false;
    }
    this.#onParsed();
  }
}

function readBlock({ text, openCode }: MarkdownBlock, index: number): ReadBlock {
  const tree: Root = openCode ? { type: 'root', children: [drawOpenCode(openCode)] } : parseMarkdown(text);
  return { text, isOpen: openCode !== undefined, pieces: toPieces(tree, index) };
}

/** Code needs no parser, however long it gets. */
function drawOpenCode({ language, code }: NonNullable<MarkdownBlock['openCode']>): Element {
  return {
    type: 'element',
    tagName: 'pre',
    properties: { dataOpen: true },
    children: [
      {
        type: 'element',
        tagName: 'code',
        properties: { className: language ? [`language-${language}`] : [] },
        children: [{ type: 'text', value: code }],
      },
    ],
  };
}
