import { startTransition, useEffect, useMemo, useState } from 'react';
import { ArrivingMarkdown } from './arriving-markdown.ts';
import { MAX_SHORT_LENGTH, parseBesidePage } from './parse-beside-page.ts';
import { parseMarkdown } from './parse-markdown.ts';
import { cutIntoPieces, type MarkdownPiece } from './pieces.ts';

/**
 * The parsed text. When it has arrived, it is parsed once more as a whole, since some of it may belong together; what was
 * drawn while it arrived stays until that is done.
 */
export function useMarkdownPieces(text: string, isStreaming: boolean): MarkdownPiece[] {
  const [parsedBlocks, setParsedBlocks] = useState(0);
  const [arriving] = useState(
    () => new ArrivingMarkdown(() => startTransition(() => setParsedBlocks((count) => count + 1))),
  );
  const [finished, setFinished] = useState<{ text: string; pieces: MarkdownPiece[] }>();
  const isWaiting =
    !isStreaming && text.length > MAX_SHORT_LENGTH && arriving.hasRead && finished?.text !== text;

  useEffect(() => {
    if (!isWaiting) return;
    let isNewest = true;
    parseBesidePage(text).then(
      (tree) => {
        const pieces = cutIntoPieces(tree, text);
        if (isNewest) startTransition(() => setFinished({ text, pieces }));
      },
      (error: unknown) => console.error('A text stays as it arrived:', error),
    );
    return () => {
      isNewest = false;
    };
  }, [isWaiting, text]);

  return useMemo(() => {
    if (isStreaming || isWaiting) return arriving.read(text);
    return finished?.text === text ? finished.pieces : cutIntoPieces(parseMarkdown(text), text);
    // oxlint-disable-next-line react/exhaustive-deps -- a long block can be read when it has been parsed
  }, [text, isStreaming, isWaiting, arriving, finished, parsedBlocks]);
}
