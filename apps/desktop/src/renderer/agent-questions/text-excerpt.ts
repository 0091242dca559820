export interface TextExcerpt {
  start: string;
  /** What stands between the two: "388 more lines". Without it, `start` is the whole text. */
  between?: string;
  end: string;
}

/** In letters: about as many as fit into two lines of the card. */
const MAX_LINE_LENGTH = 200;

/** Gives the beginning and the end of a text. Of several empty lines in a row, one is left. */
export function excerptText(text: string, startLines: number, endLines: number): TextExcerpt {
  const short = text
    .replaceAll(/\n(?:[^\S\n]*\n){2,}/g, '\n\n')
    .replace(/^\n+/, '')
    .trimEnd();
  const lines = short.split('\n');
  const maxLength = (startLines + endLines) * MAX_LINE_LENGTH;
  if (lines.length <= startLines + endLines + 1 && short.length <= maxLength)
    return { start: short, end: '' };

  const start = lines
    .slice(0, startLines)
    .join('\n')
    .slice(0, startLines * MAX_LINE_LENGTH);
  const rest = short.slice(start.length);
  const restLines = rest.replace(/^\n/, '').split('\n');
  const end = restLines
    .slice(-endLines)
    .join('\n')
    .slice(-endLines * MAX_LINE_LENGTH);
  const hiddenLines = restLines.length - endLines;
  const count = hiddenLines > 0 ? hiddenLines : rest.length - end.length;
  const unit = hiddenLines > 0 ? 'line' : 'character';
  return { start, between: `${count.toLocaleString('en')} more ${unit}${count === 1 ? '' : 's'}`, end };
}
