import { expect, test } from 'vitest';
import { FONT_SIZES, FONT_WEIGHTS } from '../drawing/styles.ts';
import { measureMultilineText } from '../drawing/text-metrics.ts';
import type { NodeShape } from './graph.ts';
import { clipEndpointToShape } from './node-outline.ts';
import { estimateNodeSize } from './node-size.ts';

const SHAPES: NodeShape[] = [
  ...(['rectangle', 'rounded', 'stadium', 'subroutine', 'cylinder', 'diamond'] as const),
  ...(['circle', 'doublecircle', 'hexagon', 'asymmetric', 'trapezoid', 'trapezoid-alt'] as const),
];

const LABELS = [
  'a',
  'Customer',
  'Two lines\nof text',
  'A rather long label that says everything at once',
  'a\nb\nc\nd',
];

test.each(SHAPES)('labels fit into a %s', (shape) => {
  for (const label of LABELS) {
    const size = estimateNodeSize({ label, shape });
    const text = measureMultilineText(label, FONT_SIZES.nodeLabel, FONT_WEIGHTS.nodeLabel);
    const node = { id: 'A', label, shape, x: 0, y: 0, ...size };
    for (const side of [-1, 1]) {
      const y = size.height / 2 + (side * text.height) / 2;
      const [, border] = clipEndpointToShape(
        [
          { x: -100, y },
          { x: 0, y },
        ],
        node,
        false,
      );
      expect({ label, border: border?.x }).toEqual({
        label,
        border: expect.toSatisfy((x) => x + 2 < (size.width - text.width) / 2),
      });
    }
  }
});

test.each<[NodeShape, string, number, number]>([
  ['rectangle', 'a', 60, 36.9],
  ['state-end', 'anything', 60, 36],
])('a %s with the label %s is %d by %d', (shape, label, width, height) => {
  expect(estimateNodeSize({ label, shape })).toEqual({ width, height: expect.closeTo(height) });
});
