/** Makes a set of the words of a text: a long list is read more easily in lines than with a word on each. */
export function toWordSet(text: string): ReadonlySet<string> {
  return new Set(text.trim().split(/\s+/));
}
