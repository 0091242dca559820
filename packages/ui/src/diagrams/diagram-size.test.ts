import { expect, test } from 'vitest';
import { fitToColumn, parseSvgSize } from './diagram-size.ts';

test.each([
  ['fits', [700, 300], 800, undefined],
  ['is a little too wide', [700, 300], 600, [600, 257]],
  ['is far too wide', [1200, 200], 600, [1200, 200]],
  ['is far too wide, and high', [2000, 1000], 600, [2000, 1000]],
  ['is far too wide, and high enough when smaller', [2000, 720], 600, [600, 216]],
  ['is small', [200, 100], 600, undefined],
  ['is small in a narrow column', [200, 100], 500, [200, 100]],
] as const)('a diagram that %s', (_name, [width, height], columnWidth, expected) => {
  const box = fitToColumn({ width, height }, columnWidth);
  expect(box && [Math.round(box.width), Math.round(box.height)]).toEqual(expected);
});

test('the size is that of the document, not of a line in it', () => {
  const size = parseSvgSize('<svg stroke-width="3" width="120.5" height="80"><rect width="1" height="2"/>');
  expect(size).toEqual({ width: 120.5, height: 80 });
  expect(parseSvgSize('<svg width="100%" height="80">')).toBeUndefined();
});
