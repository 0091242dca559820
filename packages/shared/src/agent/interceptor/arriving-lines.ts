/**
 * Returns a function that takes a text in pieces, and returns the lines that each piece completes. A picture is a single line of
 * megabytes, so what has arrived of a line is not searched again.
 */
export function collectLines(): (piece: string) => string[] {
  let unfinished = '';
  return (piece) => {
    const lines = piece.split('\n');
    lines[0] = unfinished + lines[0];
    unfinished = lines.pop() ?? '';
    return lines;
  };
}
