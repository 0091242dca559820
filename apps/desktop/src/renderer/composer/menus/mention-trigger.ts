import { beginsWord } from '../../kit/menus/caret-trigger.ts';

/** Whether an "@" opens the menu: one that begins a word does, also behind a quote or "(", but none in an address. */
export function isValidMentionTrigger(textBefore: string, at: number): boolean {
  return beginsWord(textBefore, at) || /[("']/.test(textBefore.charAt(at - 1));
}
