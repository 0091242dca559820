import { useLayoutEffect, useRef, type KeyboardEvent, type RefObject } from 'react';
import { isEscapeTaken } from '../kit/dialogs/overlay-detection.ts';
import { beginsText } from './begins-text.ts';

/** Where the user writes otherwise. */
export type ComposerRef = RefObject<{ focus: () => void } | null>;

/**
 * Props for the card in which questions follow each other. It takes the focus unless somebody writes, and hands it to
 * the composer when it goes. The focus is on the card and not on a button, so that no key answers by mistake.
 * @param fieldRef a field of the card, whenever one stands open
 */
export function useQuestionFocus(composerRef?: ComposerRef, fieldRef?: RefObject<HTMLInputElement | null>) {
  const ref = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const card = ref.current;
    const previous = document.activeElement;
    if (card && mayTakeFocus(card)) card.focus();
    const returnFocus = () => {
      if (!card?.contains(document.activeElement)) return;
      if (composerRef?.current) composerRef.current.focus();
      else if (previous instanceof HTMLElement) previous.focus();
    };
    return returnFocus;
  }, [composerRef]);

  return {
    ref,
    tabIndex: -1,
    /** Whoever begins to write just now means that field, or else the composer: the letter goes where the focus is after this. */
    onKeyDown(event: KeyboardEvent) {
      if (!beginsText(event) || event.target !== event.currentTarget) return;
      if (fieldRef?.current) focusAtEnd(fieldRef.current);
      else composerRef?.current?.focus();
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

/** Whether something that has just come up can have the focus without taking the keys of somebody who writes. */
export function mayTakeFocus(element: HTMLElement): boolean {
  const focused = document.activeElement;
  // The user works in another one of several chats.
  const pane = focused?.closest('[data-panes] > *');
  // A popover keeps the focus from what lies below it, and not from what it holds.
  const isCovered = isEscapeTaken() && !element.closest('[data-slot="popover-content"]');
  return !isCovered && !isInUse(focused) && (!pane || pane.contains(element));
}

export function focusAtEnd(field: HTMLInputElement): void {
  field.focus();
  field.setSelectionRange(field.value.length, field.value.length);
}

/** Whether somebody writes in it. An empty field can wait. */
export function isInUse(element: Element | null): boolean {
  if (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement)
    return element.value !== '';
  return element instanceof HTMLElement && element.isContentEditable && element.textContent !== '';
}
