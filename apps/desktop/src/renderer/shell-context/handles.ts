// Through these the shell reaches into a screen that it does not know. The screen fills the reference.

/** Moves between the places of a conversation that hold what the user searches for. */
export interface ChatDisplayHandle {
  /** Stays at the last one. */
  goToNextMatch: () => void;
  goToPrevMatch: () => void;
  matchCount: number;
  /** From 0. */
  currentMatchIndex: number;
}

/** The field in which the user writes a message. Offsets count in its text, in which a badge is written out. */
export interface RichTextInputHandle {
  focus: () => void;
  blur: () => void;
  readonly value: string;
  /** The text to send. A name of an app at its very end may still become a link while somebody types, and counts here. */
  getFinishedText: () => string;
  /** The last place of the caret. */
  readonly selectionStart: number;
  /** Writes letters at the caret, as if the user typed them there. */
  type: (text: string) => void;
  /** Only notes the text, for an owner that hands in the same one next. */
  setValue: (text: string) => void;
  /** Puts the caret at the start; the field selects nothing. */
  setSelectionRange: (start: number, end: number) => void;
  getBoundingClientRect: () => DOMRect;
  getCaretRect: () => DOMRect | null;
  readonly element: HTMLElement | null;
}
