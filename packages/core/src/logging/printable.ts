/** An emoji may join its parts and choose its look. */
const EMOJI_PART =
  /(?<=[\p{Extended_Pictographic}\p{Emoji_Modifier}]\uFE0F?)\u200D(?=\p{Extended_Pictographic})|[\uFE0E\uFE0F]/u;
/** What nobody sees, or what changes how the rest is shown: control, direction and zero-width characters. */
const UNSEEN = new RegExp(
  `(?!${EMOJI_PART.source})[\\p{Cc}\\p{Cs}\\p{Default_Ignorable_Code_Point}\\u2028\\u2029\\uFFF9-\\uFFFB]`,
  'gu',
);
const SHORT_FORMS: Record<string, string> = { '\n': '\\n', '\r': '\\r', '\t': '\\t' };

/**
 * Gives a foreign text as it can be shown: nothing in it moves a cursor, turns the reading direction or hides. Such a
 * character is shown by its number, as in `\u202e`. Line feeds and tabs stay when `keepsLines` is set.
 */
export function printable(text: string, { keepsLines = false } = {}): string {
  return text.replace(UNSEEN, (character) => {
    if (keepsLines && (character === '\n' || character === '\t')) return character;
    return SHORT_FORMS[character] ?? numberOf(character);
  });
}

function numberOf(character: string): string {
  const number = (character.codePointAt(0) ?? 0).toString(16);
  return number.length > 4 ? `\\u{${number}}` : `\\u${number.padStart(4, '0')}`;
}
