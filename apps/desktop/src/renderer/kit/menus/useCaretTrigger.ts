import { useState, type RefObject } from 'react';

/** What a menu at the caret needs of the field in which the user types. */
export interface CaretMenuInputElement {
  getBoundingClientRect: () => DOMRect;
  getCaretRect?: () => DOMRect | null;
  readonly value: string;
  readonly selectionStart: number;
}

/** In the window. */
export interface CaretPosition {
  x: number;
  y: number;
}

/** The sign that opens a menu, such as "#", and what the user has typed behind it. */
export interface CaretTrigger {
  /** Where the sign stands in the text. */
  start: number;
  filter: string;
}

interface CaretTriggerOptions {
  inputRef: RefObject<CaretMenuInputElement | null>;
  /** Looks at the text before the caret. */
  findTrigger: (textBefore: string) => CaretTrigger | null;
  findPosition?: (input: CaretMenuInputElement, textBefore: string) => CaretPosition;
}

const LINE_HEIGHT = 20;
const CLOSED = { isOpen: false, filter: '', start: -1, text: '', caret: 0 };
const CORNER: CaretPosition = { x: 0, y: 0 };

/** Notices when the user types what opens a menu at the caret, and takes it out of the message again. */
export function useCaretTrigger({
  inputRef,
  findTrigger,
  findPosition = findCaretPosition,
}: CaretTriggerOptions) {
  const [state, setState] = useState(CLOSED);
  const [position, setPosition] = useState(CORNER);

  const close = () => setState(CLOSED);
  return {
    isOpen: state.isOpen,
    filter: state.filter,
    position,
    close,
    /** Call this with every change of the text. It gives what keeps the menu open. */
    handleInputChange(text: string, caret: number): CaretTrigger | null {
      const before = text.slice(0, caret);
      const trigger = findTrigger(before);
      if (!trigger) {
        close();
        return null;
      }
      if (inputRef.current) setPosition(findPosition(inputRef.current, before));
      setState({ isOpen: true, ...trigger, text, caret });
      return trigger;
    },
    /** Closes the menu, and gives what stands on either side of the words that have opened it. */
    cutTrigger(): [before: string, after: string] {
      const { start, text, caret } = state;
      const current = inputRef.current?.value ?? text;
      setState({ ...state, isOpen: false });
      // The text may have come from elsewhere since the last key. Nothing of that is lost.
      if (start === -1 || !current.startsWith(text.slice(0, caret))) return [current, ''];
      return [current.slice(0, start), current.slice(caret)];
    },
  };
}

function findCaretPosition(input: CaretMenuInputElement, textBefore: string): CaretPosition {
  const caret = input.getCaretRect?.();
  if (caret && caret.x > 0) return { x: caret.x, y: caret.y };
  const { left, top } = input.getBoundingClientRect();
  return { x: left, y: top + LINE_HEIGHT * textBefore.split('\n').length };
}
