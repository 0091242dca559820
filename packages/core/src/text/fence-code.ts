/** Puts a text into a fenced block that nothing inside can close. */
export function fenceCode(text: string, language = ''): string {
  const runs = Array.from(text.matchAll(/`{3,}/g), ([run]) => run.length);
  // Not `Math.max(...runs)`: a text may have more runs than a call takes arguments.
  const fence = '`'.repeat(runs.reduce((longest, length) => Math.max(longest, length + 1), 3));
  return `${fence}${language}\n${text}\n${fence}`;
}
