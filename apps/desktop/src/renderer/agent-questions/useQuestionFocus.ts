import { useLayoutEffect, useRef, type KeyboardEvent, type RefObject } from 'react';
import { isEscapeTaken } from '../kit/dialogs/overlay-detection.ts';

/**
 * Props for the card in which questions follow each other. It takes the focus unless somebody writes, and hands it to
 * the composer when it goes. The focus is on the card and not on a button, so that no key answers by mistake.
 */
export function useQuestionFocus(composerRef?: RefObject<HTMLElement | null>) {
  const ref = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const card = ref.current;
    const previous = document.activeElement;
    if (!isInUse(previous)) card?.focus();
    const returnFocus = () => {
      const next = composerRef?.current ?? previous;
      if (card?.contains(document.activeElement) && next instanceof HTMLElement) next.focus();
    };
    return returnFocus;
  }, [composerRef]);

  return {
    ref,
    tabIndex: -1,
    /** Whoever begins to write just now means the composer: the letter goes where the focus is after this. */
    onKeyDown({ key, ctrlKey, metaKey, altKey, target, currentTarget }: KeyboardEvent) {
      const isLetter = key.length === 1 && key !== ' ' && !ctrlKey && !metaKey && !altKey;
      if (isLetter && target === currentTarget) composerRef?.current?.focus();
    },
  };
}

/** For the content of one question: when the next one takes its place, the focus stays with the card. */
export function useFocusForNextQuestion(cardRef: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    // The card around the content gets its element only after this effect.
    const keepFocus = () => {
      if (cardRef.current?.contains(document.activeElement)) cardRef.current.focus();
    };
    return keepFocus;
  }, [cardRef]);
}

/** An empty field can wait. */
function isInUse(element: Element | null): boolean {
  if (isEscapeTaken()) return true;
  if (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement)
    return element.value !== '';
  return element instanceof HTMLElement && element.isContentEditable && element.textContent !== '';
}
