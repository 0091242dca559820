/** Browsers draw nothing that is much wider. */
const MAX_COLUMNS = 1_000_000;

/** Counts the lines of a text, the empty one after a last line break too, and the columns of the longest. */
export function measureText(text: string, tabSize: number): { lines: number; columns: number } {
  let lines = 0;
  let columns = 0;
  const widest = text.includes('\t') ? tabSize : 1;
  for (let start = 0, end = 0; end !== -1; start = end + 1) {
    end = text.indexOf('\n', start);
    lines++;
    const length = (end === -1 ? text.length : end) - start;
    // Only a line that may be the longest is looked at.
    if (length * widest <= columns) continue;
    const tabs = text.slice(start, start + length).split('\t').length - 1;
    columns = Math.max(columns, length + tabs * (tabSize - 1));
  }
  return { lines, columns: Math.min(columns, MAX_COLUMNS) };
}
