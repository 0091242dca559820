import { foldName } from '@zentrove/core/search/fold-name';

/** Tells how well a name fits what the user types: 0 for not at all. Its beginning counts most, then that of a word. */
export function scoreName(name: string, typed: string): number {
  const text = foldName(name);
  const wanted = foldName(typed);
  if (text.startsWith(wanted)) return 3;
  let score = 0;
  for (let at = text.indexOf(wanted); at !== -1; at = text.indexOf(wanted, at + 1)) {
    if (/[\s_-]/.test(text.charAt(at - 1))) return 2;
    score = 1;
  }
  return score;
}
