/** Where a text names a connected source. */
export interface ConnectorName {
  name: string;
  /** In UTF-16 units. */
  start: number;
  /** What a message names the source by. */
  token: string;
}

/** Puts tokens in the place of names, which stand in the order of the text. */
export function writeTokens(text: string, names: readonly ConnectorName[]): string {
  let written = '';
  let end = 0;
  for (const { name, start, token } of names) {
    written += text.slice(end, start) + token;
    end = start + name.length;
  }
  return written + text.slice(end);
}
