export const CHUNK_LINES = 40;

/**
 * Cuts code after every 40th line. Text that is added at the end changes only the last chunk, and of long code only the
 * chunks in view are laid out and coloured. Where lines wrap, a chunk may be cut in the middle of a very long one.
 */
export function splitIntoChunks(code: string, maxLength = Infinity): string[] {
  const chunks: string[] = [];
  let start = 0;
  let lines = 0;
  for (let end = code.indexOf('\n'); end !== -1; end = code.indexOf('\n', end + 1)) {
    if (++lines % CHUNK_LINES !== 0) continue;
    chunks.push(code.slice(start, end + 1));
    start = end + 1;
  }
  if (start < code.length || chunks.length === 0) chunks.push(code.slice(start));
  return chunks.flatMap((chunk) => cutIntoParts(chunk, maxLength));
}

function cutIntoParts(chunk: string, length: number): string[] {
  if (chunk.length <= length) return [chunk];
  return Array.from({ length: Math.ceil(chunk.length / length) }, (_, part) =>
    chunk.slice(part * length, (part + 1) * length),
  );
}
