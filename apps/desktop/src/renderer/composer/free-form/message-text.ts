import type { RefObject } from 'react';
import type { RichTextInputHandle } from '../../shell-context/handles.ts';

export type MessageText = ReturnType<typeof createMessageText>;

/**
 * The text of the message that is being written. It lies outside the rendered state of the composer, so that a key draws
 * the text field and nothing else.
 */
export function createMessageText(
  start: string,
  field: RefObject<RichTextInputHandle | null>,
  report: (text: string) => void,
) {
  let text = start;
  const listeners = new Set<() => void>();
  function set(next: string): void {
    text = next;
    for (const listener of listeners) listener();
  }

  return {
    read: (): string => text,
    hasWords: () => /\S/.test(text),
    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    /** For each change made in the composer. The owner hears of it at once. */
    change(next: string, caret?: number): void {
      if (next === text) return;
      // The field takes the next text together with this place.
      if (caret !== undefined) field.current?.setSelectionRange(caret, caret);
      set(next);
      report(next);
    },
    /** For a text that the owner has already. */
    show(next: string): void {
      if (next !== text) set(next);
    },
  };
}
