/** Tells whether what follows a text stands in code: in a fenced block, or between backticks. */
export function endsInsideCode(text: string): boolean {
  const outsideOfFences = text.replaceAll('```', '');
  return hasOddCount(text, '```') || hasOddCount(outsideOfFences, '`');
}

function hasOddCount(text: string, mark: string): boolean {
  return text.split(mark).length % 2 === 0;
}
