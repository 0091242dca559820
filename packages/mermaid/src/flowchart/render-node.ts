import { renderMultilineText } from '../drawing/draw-text.ts';
import { escapeXmlAttr } from '../drawing/escape-xml.ts';
import { FONT_SIZES, FONT_WEIGHTS } from '../drawing/styles.ts';
import { CYLINDER_RADIUS, polygonOfShape, radiusOfCircle, ROUNDED_RADIUS } from './node-outline.ts';
import { lookOfNode } from './node-style.ts';
import type { PositionedNode } from './positioned-graph.ts';

export function renderNode(node: PositionedNode): string {
  const { id, label, shape, x, y, width, height } = node;
  const look = lookOfNode(node.inlineStyle);
  const lines = renderShape(node, look.fill, `stroke="${look.stroke}" stroke-width="${look.strokeWidth}"`);
  if (label) {
    const text = `text-anchor="middle" font-size="${FONT_SIZES.nodeLabel}" font-weight="${FONT_WEIGHTS.nodeLabel}" fill="${look.label}"`;
    lines.push(renderMultilineText(label, x + width / 2, y + height / 2, FONT_SIZES.nodeLabel, text));
  }
  return [
    `<g class="node" data-id="${escapeXmlAttr(id)}" data-label="${escapeXmlAttr(label)}" data-shape="${shape}">`,
    ...lines.map((line) => `  ${line}`),
    '</g>',
  ].join('\n');
}

function renderShape(node: PositionedNode, fill: string, stroke: string): string[] {
  const { shape, x, y, width, height } = node;
  const [right, bottom, middleX, middleY] = [x + width, y + height, x + width / 2, y + height / 2];
  const look = `fill="${fill}" ${stroke}`;
  const box = (attributes: string) =>
    `<rect x="${x}" y="${y}" width="${width}" height="${height}" ${attributes} />`;
  const circle = (radius: number, attributes: string) =>
    `<circle cx="${middleX}" cy="${middleY}" r="${radius}" ${attributes} />`;
  const vertical = (at: number, top: number, end: number) =>
    `<line x1="${at}" y1="${top}" x2="${at}" y2="${end}" ${stroke} />`;
  const radius = radiusOfCircle(node);
  switch (shape) {
    case 'rounded':
      return [box(`rx="${ROUNDED_RADIUS}" ry="${ROUNDED_RADIUS}" ${look}`)];
    case 'stadium':
      return [box(`rx="${height / 2}" ry="${height / 2}" ${look}`)];
    case 'circle':
      return [circle(radius, look)];
    case 'doublecircle':
      return [circle(radius, look), circle(radius - 5, look)];
    case 'subroutine':
      return [box(look), vertical(x + 8, y, bottom), vertical(right - 8, y, bottom)];
    case 'cylinder': {
      const [top, end] = [y + CYLINDER_RADIUS, bottom - CYLINDER_RADIUS];
      const ellipse = (centre: number) =>
        `<ellipse cx="${middleX}" cy="${centre}" rx="${width / 2}" ry="${CYLINDER_RADIUS}" ${look} />`;
      return [
        `<rect x="${x}" y="${top}" width="${width}" height="${end - top}" fill="${fill}" stroke="none" />`,
        vertical(x, top, end),
        vertical(right, top, end),
        ellipse(end),
        ellipse(top),
      ];
    }
    case 'state-start':
      return [circle(radius, 'fill="var(--_text)" stroke="none"')];
    case 'state-end':
      return [
        circle(radius, 'fill="none" stroke="var(--_text)" stroke-width="1.5"'),
        circle(radius - 4, 'fill="var(--_text)" stroke="none"'),
      ];
    case 'state-fork':
      return [box('fill="var(--_text)" stroke="none"')];
    default: {
      const corners = polygonOfShape(shape, node)?.map((corner) => `${corner.x},${corner.y}`);
      return [corners ? `<polygon points="${corners.join(' ')}" ${look} />` : box(look)];
    }
  }
}
