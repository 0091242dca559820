/** What the browser calls a picture that was copied, and not a file. */
const NAMES_OF_NO_FILE = new Set(['', 'image.png', 'image.jpg', 'blob']);

/** Gives the number after the highest that a pasted file of this kind has among these names. */
export function getNextPastedNumber(prefix: 'image' | 'text' | 'file', names: readonly string[]): number {
  const pattern = new RegExp(String.raw`^pasted-${prefix}-(\d+)\.`);
  const numbers = names.map((name) => Number(pattern.exec(name)?.[1] ?? 0));
  return 1 + numbers.reduce((highest, number) => Math.max(highest, number), 0);
}

/** Names files that are pasted beside others. Those with a name of their own keep it and take no number. */
export function namePastedFiles(
  files: readonly Pick<File, 'name' | 'type'>[],
  names: readonly string[],
): string[] {
  let number = getNextPastedNumber('image', names);
  return files.map(({ name, type }) =>
    NAMES_OF_NO_FILE.has(name) ? `pasted-image-${number++}.${type.split('/')[1] || 'png'}` : name,
  );
}
