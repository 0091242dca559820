/** What a menu at the caret has taken from the end of a message: the rest, and the text as it was before. */
export interface TakenWords {
  text: string;
  before: string;
}

/**
 * Puts the blanks back that stood before the taken words as soon as another word follows: "Call Ann #urgent" goes on as
 * "Call Ann today", and with a comma as "Call Ann, today".
 */
export function keepWordsApart(typed: string, taken: TakenWords | null): string {
  if (!taken?.text || !typed.startsWith(taken.text)) return typed;
  const added = typed.slice(taken.text.length);
  if (!/^[\p{L}\p{N}#@/]/u.test(added)) return typed;
  const [blanks = ''] = /^\s*/.exec(taken.before.trimStart().slice(taken.text.length)) ?? [];
  return taken.text + blanks + added;
}
