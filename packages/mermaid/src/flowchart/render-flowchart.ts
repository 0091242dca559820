import type { DiagramColors } from '../drawing/colors.ts';
import { renderLabelBox, renderMultilineText } from '../drawing/draw-text.ts';
import { escapeXmlAttr } from '../drawing/escape-xml.ts';
import { ARROW_HEAD, FONT_SIZES, FONT_WEIGHTS, STROKE_WIDTHS } from '../drawing/styles.ts';
import { buildSvgDocument } from '../drawing/svg-document.ts';
import { pathMidpoint } from '../graph-layout/path.ts';
import { HEADER_PADDING, measureGroupHeader } from './group-header.ts';
import { EDGE_LABEL_PADDING, sizeOfEdgeLabel } from './node-size.ts';
import type { PositionedEdge, PositionedGraph, PositionedGroup } from './positioned-graph.ts';
import { renderNode } from './render-node.ts';

/** Draws groups under edges, edges under their labels, and nodes on top. */
export function renderFlowchartSvg(
  { width, height, nodes, edges, groups }: PositionedGraph,
  colors: DiagramColors,
  font = 'Inter',
  transparent = false,
): string {
  return buildSvgDocument(
    { width, height, colors, font, transparent },
    [renderArrowMarkers()],
    [
      ...groups.map(renderSubgraph),
      ...edges.map(renderEdge),
      ...edges.map(renderEdgeLabel),
      ...nodes.map(renderNode),
    ],
  );
}

/** Both heads reach one pixel into the node, so that no gap shows. */
function renderArrowMarkers(): string {
  const { width, height } = ARROW_HEAD;
  const middle = height / 2;
  const size = `markerWidth="${width}" markerHeight="${height}"`;
  const look = 'fill="var(--_arrow)" stroke="var(--_arrow)" stroke-width="0.75" stroke-linejoin="round"';
  const mark = 'markerWidth="8" markerHeight="8" refX="7.5" refY="4" orient="auto-start-reverse"';
  return [
    `<marker id="arrowhead" ${size} refX="${width - 1}" refY="${middle}" orient="auto">`,
    `  <polygon points="0,0 ${width},${middle} 0,${height}" ${look} />`,
    '</marker>',
    `<marker id="arrowhead-start" ${size} refX="1" refY="${middle}" orient="auto">`,
    `  <polygon points="${width},0 0,${middle} ${width},${height}" ${look} />`,
    '</marker>',
    `<marker id="circle" ${mark}>`,
    '  <circle cx="4" cy="4" r="3" fill="var(--bg)" stroke="var(--_arrow)" stroke-width="1" />',
    '</marker>',
    `<marker id="cross" ${mark}>`,
    '  <path d="M 1 1 L 7 7 M 7 1 L 1 7" stroke="var(--_arrow)" stroke-width="1.5" />',
    '</marker>',
  ].join('\n');
}

function renderSubgraph({ id, label, x, y, width, height, children }: PositionedGroup): string {
  const header = measureGroupHeader(label);
  const outline = `stroke="var(--_node-stroke)" stroke-width="${STROKE_WIDTHS.outerBox}"`;
  const text = `font-size="${FONT_SIZES.groupHeader}" font-weight="${FONT_WEIGHTS.groupHeader}" fill="var(--_text-sec)"`;
  return [
    `<g class="subgraph" data-id="${escapeXmlAttr(id)}" data-label="${escapeXmlAttr(label)}">`,
    `  <rect x="${x}" y="${y}" width="${width}" height="${height}" fill="var(--_group-fill)" ${outline} />`,
    `  <rect x="${x}" y="${y}" width="${width}" height="${header.height}" fill="var(--_group-hdr)" ${outline} />`,
    `  ${renderMultilineText(label, x + HEADER_PADDING, y + header.height / 2, FONT_SIZES.groupHeader, text)}`,
    ...children.map(renderSubgraph),
    '</g>',
  ].join('\n');
}

function renderEdge(edge: PositionedEdge): string {
  const { source, target, label, style, hasArrowStart, hasArrowEnd, points } = edge;
  if (points.length < 2 || style === 'invisible') return '';
  const startMark = edge.startMark ?? (hasArrowStart && 'arrowhead-start');
  const endMark = edge.endMark ?? (hasArrowEnd && 'arrowhead');
  const attributes = [
    'class="edge"',
    `data-from="${escapeXmlAttr(source)}"`,
    `data-to="${escapeXmlAttr(target)}"`,
    `data-style="${style}"`,
    `data-arrow-start="${hasArrowStart}"`,
    `data-arrow-end="${hasArrowEnd}"`,
    label && `data-label="${escapeXmlAttr(label)}"`,
    `points="${points.map(({ x, y }) => `${x},${y}`).join(' ')}"`,
    'fill="none"',
    'stroke="var(--_line)"',
    `stroke-width="${STROKE_WIDTHS.connector * (style === 'thick' ? 2 : 1)}"`,
    style === 'dotted' && 'stroke-dasharray="4 4"',
    endMark && `marker-end="url(#${endMark})"`,
    startMark && `marker-start="url(#${startMark})"`,
  ];
  return `<polyline ${attributes.filter(Boolean).join(' ')} />`;
}

function renderEdgeLabel({ source, target, label, points, labelPosition }: PositionedEdge): string {
  if (!label || points.length < 2) return '';
  const { x, y } = labelPosition ?? pathMidpoint(points);
  const size = sizeOfEdgeLabel(label);
  const [width, height] = [size.width - 2 * EDGE_LABEL_PADDING, size.height - 2 * EDGE_LABEL_PADDING];
  const text = `text-anchor="middle" font-size="${FONT_SIZES.edgeLabel}" font-weight="${FONT_WEIGHTS.edgeLabel}" fill="var(--_text-sec)"`;
  const box = 'rx="2" ry="2" fill="var(--bg)" stroke="var(--_inner-stroke)" stroke-width="1"';
  return [
    `<g class="edge-label" data-from="${escapeXmlAttr(source)}" data-to="${escapeXmlAttr(target)}" data-label="${escapeXmlAttr(label)}">`,
    ...renderLabelBox(label, x, y, width, height, FONT_SIZES.edgeLabel, EDGE_LABEL_PADDING, text, box)
      .split('\n')
      .map((line) => `  ${line}`),
    '</g>',
  ].join('\n');
}
