import { endsInsideCode } from '../mentions/code-text.ts';

export interface SmartTypographyResult {
  text: string;
  /** In UTF-16 units. */
  cursor: number;
  replaced: boolean;
}

/** A sequence stands before those that it ends with. */
const CHARACTERS = [
  ['<=>', '⇔'],
  ['<->', '↔'],
  ['...', '…'],
  ['->', '→'],
  ['<-', '←'],
  ['=>', '⇒'],
  ['--', '–'],
  ['!=', '≠'],
] as const;

/** Replaces a sequence such as "->" as soon as a space is typed after it. */
export function applySmartTypography(text: string, cursor: number): SmartTypographyResult {
  const typed = text.slice(0, Math.max(0, cursor - 1));
  const replacement = CHARACTERS.find(([sequence]) => typed.endsWith(sequence));
  if (!replacement || text[cursor - 1] !== ' ' || endsInsideCode(typed)) {
    return { text, cursor, replaced: false };
  }
  const [sequence, character] = replacement;
  const start = typed.slice(0, -sequence.length) + character;
  return { text: start + text.slice(cursor - 1), cursor: start.length + 1, replaced: true };
}
