import { expect, test } from 'vitest';
import { readFormula } from './formula.ts';
import { readXml } from './xml.ts';

const r = (text: string | number) => `<m:r><m:t>${text}</m:t></m:r>`;
const e = (content: string) => `<m:e>${content}</m:e>`;
const half = (top: string, bottom: string, type = 'bar') =>
  `<m:f><m:fPr><m:type m:val="${type}"/></m:fPr><m:num>${top}</m:num><m:den>${bottom}</m:den></m:f>`;
const power = (base: string, above: string) => `<m:sSup>${e(base)}<m:sup>${above}</m:sup></m:sSup>`;
const brackets = (content: string, open = '(', close = ')') =>
  `<m:d><m:dPr><m:begChr m:val="${open}"/><m:endChr m:val="${close}"/></m:dPr>${e(content)}</m:d>`;

test.each([
  [half(r(1), r(2)), '1/2'],
  [r(2) + half(r(1), r(2)), '2 1/2'],
  [half(r(1), r(2)) + r('x'), '(1/2)x'],
  [half(r('a+b'), r('ab')), '(a+b)/(ab)'],
  [brackets(half(r('n'), r('k'), 'noBar')), '(n choose k)'],
  [r('E=m') + power(r('c'), r(2)), 'E=mc²'],
  [power(r(10), r('−6')) + power(r('e'), r('x+1')), '10⁻⁶e^(x+1)'],
  [`<m:rad><m:deg>${r(3)}</m:deg>${e(r('x+1'))}</m:rad>`, '³√(x+1)'],
  [
    `<m:nary><m:naryPr><m:chr m:val="∑"/></m:naryPr><m:sub>${r('i=1')}</m:sub><m:sup>${r('n')}</m:sup>${e(r('i'))}</m:nary>`,
    '∑_(i=1)^n i',
  ],
  [
    brackets(
      `<m:m><m:mr>${e(r('a'))}${e(r('b'))}</m:mr><m:mr>${e(r('c'))}${e(r('d'))}</m:mr></m:m>`,
      '[',
      ']',
    ),
    '[a, b; c, d]',
  ],
  [`<m:acc><m:accPr><m:chr m:val="\u20D7"/></m:accPr>${e(r('v'))}</m:acc>`, 'v\u20D7'],
  [`<m:new>${e(r('kept'))}</m:new><w:del>${r('gone')}</w:del>`, 'kept'],
])('%s is written as %s', (formula, text) => {
  expect(readFormula(readXml(formula))).toBe(text);
});
