import { ExactText } from '@zentrove/ui';
import { useState, type MouseEvent } from 'react';
import type { TextExcerpt } from './text-excerpt.ts';

/** For what stands in a file. */
export const FILE_TEXT = 'font-mono text-xs wrap-anywhere whitespace-pre-wrap';

/** A text, or without its middle, which says how long it is, until the user wants to see that too. */
export function Excerpt({ text, excerpt }: { text: string; excerpt?: TextExcerpt }) {
  const [isWhole, setIsWhole] = useState(false);
  if (isWhole || !excerpt) return <ExactText isWhole>{text}</ExactText>;
  const { start, between, end } = excerpt;
  return (
    <>
      <ExactText isWhole>{start}</ExactText>
      {between && <MissingText size={between} onShow={() => setIsWhole(true)} />}
      <ExactText isWhole>{end}</ExactText>
    </>
  );
}

/** Stands where a text is left out, and brings it. */
export function MissingText({ size, onShow }: { size: string; onShow: () => void }) {
  const show = ({ currentTarget }: MouseEvent<HTMLElement>) => {
    // The button goes, and the keys that scroll are the next to be needed.
    currentTarget.closest<HTMLElement>('[tabindex]')?.focus();
    onShow();
  };
  return (
    <button
      type="button"
      onClick={show}
      className="block rounded-sm font-sans text-foreground/90 select-none hover:text-foreground"
    >
      … {size}
    </button>
  );
}
