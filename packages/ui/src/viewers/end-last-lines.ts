/**
 * Gives both texts of a comparison. What an edit replaces is a piece of a file, of which nobody wants to read that it
 * has no line break at its end.
 */
export function endLastLines(before: string, after: string): [before: string, after: string] {
  const isPiece = !before.endsWith('\n') && !after.endsWith('\n');
  const end = (text: string) => (isPiece && text ? `${text}\n` : text);
  return [end(before), end(after)];
}
