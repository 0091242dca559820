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
  return cutMiddle(short, startLines, endLines);
}

/** @param rest what the part is called that is left out, as in "388 more lines" */
export function cutMiddle(text: string, startLines: number, endLines: number, rest = 'more'): TextExcerpt {
  const lines = text.split('\n');
  const mostLines = startLines + endLines + 1;
  if (lines.length <= mostLines && text.length <= mostLines * MAX_LINE_LENGTH)
    return { start: text, end: '' };

  const start = lines
    .slice(0, startLines)
    .join('\n')
    .slice(0, startLines * MAX_LINE_LENGTH);
  const behind = text.slice(start.length).replace(/^\n/, '').split('\n');
  const end = behind
    .slice(Math.max(0, behind.length - endLines))
    .join('\n')
    .slice(-endLines * MAX_LINE_LENGTH);
  const hidden = text.slice(start.length, text.length - end.length).replaceAll(/^\n|\n$/g, '');
  const hiddenLines = hidden.split('\n').length;
  const [count, unit] = hiddenLines > 1 ? [hiddenLines, 'lines'] : [hidden.length, 'characters'];
  return { start, between: `${count.toLocaleString('en')} ${rest} ${unit}`, end };
}
