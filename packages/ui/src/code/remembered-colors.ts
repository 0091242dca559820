export interface ColoredChunk {
  text: string;
  markup: string;
}

const MAX_ENTRIES = 200;
/** Longer texts are seldom seen twice. */
const MAX_LENGTH = 100_000;

const remembered = new Map<string, ColoredChunk[]>();

const keyOf = (code: string, language: string, theme: string) => `${theme}:${language}:${code}`;

/** What has been coloured before is coloured when it appears. */
export function recallColors(code: string, language: string, theme: string): ColoredChunk[] | undefined {
  return code.length > MAX_LENGTH ? undefined : remembered.get(keyOf(code, language, theme));
}

/** The oldest entry makes room for a new one. One that was only the beginning of the new one goes in any case. */
export function rememberColors(
  chunks: ColoredChunk[],
  { code, language, theme, grownFrom }: { code: string; language: string; theme: string; grownFrom?: string },
): void {
  if (code.length > MAX_LENGTH) return;
  if (grownFrom !== undefined) remembered.delete(keyOf(grownFrom, language, theme));
  const [oldest] = remembered.keys();
  if (remembered.size >= MAX_ENTRIES && oldest !== undefined) remembered.delete(oldest);
  remembered.set(keyOf(code, language, theme), chunks);
}
