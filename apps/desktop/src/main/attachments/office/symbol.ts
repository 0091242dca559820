import { codePoint } from 'dingbat-to-unicode';

/** Where Word puts the letters of fonts that hold signs. */
const SIGNS = 0xf000;

/** Gives a sign that was taken out of a font. Some fonts have it in the place of a letter. */
export function readSymbol(font: string, code: number): string {
  const isSign = code >= SIGNS && code <= SIGNS + 0xff;
  const known = codePoint(font, isSign ? code - SIGNS : code)?.string;
  return known ?? (isSign || !code ? '\uFFFD' : String.fromCharCode(code));
}
