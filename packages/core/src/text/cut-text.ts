/** Gives the beginning of a text, so many letters at most. A cut would leave half of an emoji, which shows as a fault. */
export function cutText(text: string, length: number): string {
  return text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '');
}
