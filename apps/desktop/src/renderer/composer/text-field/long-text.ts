export const LONG_TEXT_LINE_THRESHOLD = 100;
const LONG_TEXT_LENGTH = 50_000;

/** Such a text makes a better file than a part of a message, and each key in it would take longer. */
export function isLongText(text: string): boolean {
  return text.length > LONG_TEXT_LENGTH || text.split('\n').length > LONG_TEXT_LINE_THRESHOLD;
}
