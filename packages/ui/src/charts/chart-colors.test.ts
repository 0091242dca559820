import { expect, test } from 'vitest';
import { buildChartPalette, hueOfCssColor } from './chart-colors.ts';

test.each([
  ['#4f6af5', 230],
  ['8B98FA', 233],
  ['rgb(255, 0, 40)', 351],
  ['rgb(0,255,0)', 120],
  ['#808080', undefined],
  ['#f00', undefined],
  ['oklch(0.6 0.2 230)', undefined],
  ['', undefined],
])('the hue of "%s" is %s', (color, hue) => {
  expect(hueOfCssColor(color)).toBe(hue);
});

test('the first series has the accent, a given colour stays, and all can be told apart', () => {
  expect(buildChartPalette({ key: 'a' }, 0, 10)).toBe('oklch(0.65 0.18 10.0)');
  expect(buildChartPalette({ key: 'b', color: '#ff0000' }, 1, 10)).toBe('#ff0000');

  const colors = Array.from({ length: 10 }, (_, index) => buildChartPalette({ key: 'a' }, index, 250));
  const hues = colors.map((color) => Number(/([\d.]+)\)$/.exec(color)?.[1]));
  const distances = hues.flatMap((hue, index) =>
    hues.slice(0, index).map((other) => Math.min(Math.abs(hue - other), 360 - Math.abs(hue - other))),
  );
  expect(Math.min(...distances)).toBeGreaterThan(30);
  expect(Math.min(...distances.slice(0, 10))).toBeGreaterThan(70);
});
