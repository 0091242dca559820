const MARK = /\\.|`+|\*+|_+|~~|\]\([^\s)]*$/g;

/**
 * Ends the marks that are still open at the end of a text that is arriving, so that bold words are bold from their first
 * letter on, and the address of a link is never seen.
 */
export function closeMarks(text: string): string {
  const start = text.lastIndexOf('\n\n') + 1;
  let open: string[] = [];
  let end = text.trimEnd().length;
  for (const { 0: mark, index } of text.slice(start).matchAll(MARK)) {
    const at = start + index;
    const isInCode = open.at(-1)?.startsWith('`');
    if (mark.startsWith('\\') && !isInCode) continue;
    if (isInCode) {
      if (mark === open.at(-1)) open.pop();
      continue;
    }
    if (mark.startsWith('](')) {
      // The address has begun: until it is whole, its words stand alone.
      const bracket = text.lastIndexOf('[', at);
      if (bracket < start) return text;
      const before = text.slice(0, bracket).replace(/!$/, '');
      return before + text.slice(bracket + 1, at) + open.toReversed().join('');
    }
    const opened = open.lastIndexOf(mark);
    const before = text[at - 1] ?? ' ';
    const after = text[at + mark.length];
    if (opened !== -1 && !/\s/.test(before)) open = open.slice(0, opened);
    // A mark with nothing behind it has nothing to show yet.
    else if (after === undefined) end = Math.min(end, at);
    else if (!/\s/.test(after) && !/\w/.test(before)) open.push(mark);
  }
  return open.length === 0 && end === text.trimEnd().length
    ? text
    : text.slice(0, end).trimEnd() + open.toReversed().join('');
}
