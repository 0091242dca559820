import { useRef } from 'react';
import { createLateModule } from '../../kit/display/late-module.ts';
import type { MessageText } from './message-text.ts';

const useTypography = createLateModule(() => import('../smart-typography.ts'));

export type TextRules = ReturnType<typeof useTextRules>;

/** Corrects what is typed while it is typed. What is pasted stays as it is. */
export function useTextRules(message: MessageText, isAutoCapitalising: boolean) {
  /** "set" until the next key, which may take the capital back. One that was taken back stays away from this message. */
  const capital = useRef<'wanted' | 'set' | 'refused'>('wanted');
  const typography = useTypography();

  return {
    forgetCapital: () => void (capital.current = 'wanted'),
    /** True when the text was changed. */
    apply(before: string, text: string, caret: number, inputType: string): boolean {
      if (capital.current === 'set') capital.current = text === '' ? 'refused' : 'wanted';
      // Also what an input method has put together.
      if (!['insertText', 'insertCompositionText', 'insertFromComposition'].includes(inputType)) return false;

      const capitalised = capitalise(text);
      const isFirstLetter = before === '' && [...text].length === 1 && capitalised.length === text.length;
      if (isAutoCapitalising && isFirstLetter && capitalised !== text && capital.current === 'wanted') {
        capital.current = 'set';
        message.change(capitalised, capitalised.length);
        return true;
      }
      const result = typography?.applySmartTypography(text, caret);
      if (!result?.replaced) return false;
      message.change(result.text, result.cursor);
      return true;
    },
  };
}

/** The letters of Georgian have capitals, but no sentence begins with one. */
function capitalise(letter: string): string {
  if (letter === 'i' && /^(tr|az)\b/.test(navigator.language)) return 'İ';
  return /\p{Script=Georgian}/u.test(letter) ? letter : letter.toUpperCase();
}
