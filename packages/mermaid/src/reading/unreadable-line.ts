/**
 * Half a diagram would tell something else than the whole. So a parser passes over no line that it does not understand:
 * it throws this, and the reader sees the text.
 */
export function unreadableLine(line: string): Error {
  return new Error(`This line cannot be drawn: ${line.length > 200 ? `${line.slice(0, 200)}…` : line}`);
}
