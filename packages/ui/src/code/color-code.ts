import { askColorist } from './ask-colorist.ts';
import { escapeMarkup } from './escape-markup.ts';
import { learnLanguage } from './learn-language.ts';

/** Gives the whole markup of a text that is being edited. In a language without colours it is plain. */
export async function colorCode(code: string, language: string, theme: string): Promise<string> {
  if (!(await learnLanguage(language, theme))) return escapeMarkup(code);
  return askColorist({ kind: 'color', document: 0, chunk: 0, text: code, language, theme });
}
