/** At the very end also half a "~~" and the start of a tag. */
const MARK = /\\.|`+|\*+|_+|~~|(?<!~)~$|<\/?\w*$|\]\([^\s)]*$/g;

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
      // Perhaps the first half of the mark that ends the code.
      else if (mark.startsWith('`') && at + mark.length === text.length) end = Math.min(end, at);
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
  if (open.length === 0 && end === text.trimEnd().length) return text;
  let shown = text.slice(0, end).trimEnd();
  // A mark right before what was left out has nothing to show either.
  while (open.length > 0 && shown.endsWith(open.at(-1)!))
    shown = shown.slice(0, -open.pop()!.length).trimEnd();
  return shown + open.toReversed().join('');
}
