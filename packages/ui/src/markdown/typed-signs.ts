import { fromMarkdown } from 'mdast-util-from-markdown';
import { visit } from 'unist-util-visit';
import { SYNTAX } from './parse-markdown.ts';

/** Signs that are left alone may pair up with others, which are looked at in the next round. */
const MAX_ROUNDS = 5;

/**
 * Escapes signs that belong to names, patterns and sums, where markdown would take them for marks around words:
 * `src/*.md and docs/*.md`, `__init__.py`, `2*3*4`.
 */
export function keepTypedSigns(text: string): string {
  let kept = text;
  for (let round = 0; round < MAX_ROUNDS; round++) {
    const signs = findTypedSigns(kept);
    if (signs.length === 0) break;
    let end = 0;
    const parts = signs
      .toSorted((one, other) => one - other)
      .map((sign) => `${kept.slice(end, (end = sign))}\\`);
    kept = parts.join('') + kept.slice(end);
  }
  return kept;
}

/** Gives the places of the signs around what only looks emphasized. */
function findTypedSigns(text: string): number[] {
  const signs: number[] = [];
  visit(fromMarkdown(text, SYNTAX), ({ type, position }) => {
    const [start, end] = [position?.start.offset ?? 0, position?.end.offset ?? 0];
    if (type !== 'emphasis' && type !== 'strong' && type !== 'delete') return;
    const length = type === 'emphasis' || text[start + 1] !== text[start] ? 1 : 2;
    const isInWord = /\w/.test(text[start - 1] ?? '') || /^(?:\w|\.\w|[/{])/.test(text.slice(end, end + 2));
    const isInBrackets = /[([{]/.test(text[end - length - 1] ?? '');
    if (!isInWord && !isInBrackets) return;
    for (let index = 0; index < length; index++) signs.push(start + index, end - length + index);
  });
  return signs;
}
