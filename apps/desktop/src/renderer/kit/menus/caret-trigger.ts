/** The sign that opens a menu, such as "#", and what the user has typed behind it. */
export interface CaretTrigger {
  /** Where the sign stands in the text. */
  start: number;
  filter: string;
}

/** What stands in names of all languages: letters with their marks, what joins them, emoji, and signs inside of words. */
const NAME = String.raw`\w\p{L}\p{M}\p{N}\p{Cf}\p{Emoji_Presentation}\p{Extended_Pictographic}’·・`;

/**
 * Gives a function that looks for a sign with a part of a name up to the caret.
 * @param signs All that count as the same. Input methods of East Asia write wide ones.
 * @param marks Of ASCII, what a name or a path may hold as well.
 */
export function createTriggerFinder(
  signs: string,
  marks: string,
  mayStand: (textBefore: string, at: number) => boolean,
): (textBefore: string) => CaretTrigger | null {
  const pattern = new RegExp(`[${signs}]([${NAME}${marks}]*)$`, 'u');
  return (textBefore) => {
    const found = pattern.exec(textBefore);
    return found && mayStand(textBefore, found.index) ? { start: found.index, filter: found[1] ?? '' } : null;
  };
}

/** Several languages write no spaces between their words, nor behind a comma. */
const GAP =
  /[\s\p{scx=Han}\p{scx=Hira}\p{scx=Kana}\p{scx=Thai}\p{scx=Laoo}\p{scx=Khmr}\p{scx=Mymr}]|[^\P{P}\0-\x7F]/u;

/** False inside of "C#", and of an e-mail address. */
export function beginsWord(textBefore: string, at: number): boolean {
  return at === 0 || GAP.test(textBefore.charAt(at - 1));
}
