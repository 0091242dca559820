/** Gives the lines of a diagram with no more blanks than a drawing would show, and without empty ones and comments. */
export function cleanLines(text: string): string[] {
  return text
    .split('\n')
    .map((line) => line.trim().replaceAll(/\s{2,}/g, ' '))
    .filter((line) => line !== '' && !line.startsWith('%%'));
}
