import { normalizeBrTags } from '../drawing/formatted-text.ts';
import type { EdgeStyle, MermaidEdge, MermaidGraph, MermaidNode, NodeShape } from './graph.ts';
import { trackInSubgraph, type OpenGroups } from './open-groups.ts';

/**
 * Letters, digits, underscores and hyphens. The id ends where an arrow begins: `A-->B`, `A-.->B`, `A--yes-->B`.
 */
const BARE_NODE_REGEX = /^(?:\w|-(?!\.|-[->]|-.*--))+/;

const CLASS_SHORTHAND_REGEX = /^:::(\w[\w-]*)/;

/** What each shape writes around its label. The first that fits counts, so longer brackets come first. */
const SHAPES: [open: string, close: string, shape: NodeShape][] = [
  ['(((', ')))', 'doublecircle'],
  ['([', '])', 'stadium'],
  ['((', '))', 'circle'],
  ['[[', ']]', 'subroutine'],
  ['[(', ')]', 'cylinder'],
  ['[/', '\\]', 'trapezoid'],
  ['[\\', '/]', 'trapezoid-alt'],
  ['>', ']', 'asymmetric'],
  ['{{', '}}', 'hexagon'],
  ['[', ']', 'rectangle'],
  ['(', ')', 'rounded'],
  ['{', '}', 'diamond'],
];

/** What follows a node: an arrow, a further node or a class. */
const AFTER_NODE = String.raw`\s*(?:<?(?:--|-\.|==)|&|:::)`;

/**
 * The label of a node in each shape. Between quotes it may hold the brackets of the shape. Otherwise it ends with the
 * node: `A[(1) Read] --> B[(Store)]` is a box and a database, and not one long label.
 */
const NODE_PATTERNS = SHAPES.map(([open, close, shape]) => {
  const [begin = '', end = ''] = [open, close].map((bracket) => bracket.replaceAll(/./g, String.raw`\$&`));
  const letter = `(?!${end.slice(-2)}${AFTER_NODE}).`;
  return { shape, pattern: RegExp(`^${begin}("[^"]*"(?=${end})|(?:${letter})+?)${end}`) };
});

/** An arrow or line of any length, with the label that may follow it: `-->|yes|`. */
const ARROW_REGEX =
  /^(?<start><?)(?<operator>-{2,}>|-.->|-\.+->|={2,}>|-{3,}|-\.+-|={3,})(?:\|(?<label>[^|]*)\|)?/;

/** Arrows around their label: `-- yes -->`, `-. yes .->`, `== yes ==>`. `--x` and `--o` end a line otherwise. */
const LABELLED_ARROWS = [
  /^(?<start><?)--(?![xo]\s)(?<label>.+?)(?<operator>-{2,}>|-{3,})/,
  /^(?<start><?)-\.(?<label>.+?)(?<operator>\.+->?)/,
  /^(?<start><?)==(?<label>.+?)(?<operator>={2,}>|={3,})/,
];

/** Joining every pair, a short line could ask for more than the memory holds. */
const MOST_EDGES = 10_000;

/** Reads a line of nodes and arrows, such as `A & B -->|yes| C --> D`, up to what it cannot read. */
export function parseEdgeLine(line: string, graph: MermaidGraph, groups: OpenGroups): void {
  let sources = consumeNodeGroup(line, graph, groups);
  while (sources) {
    const arrow = consumeArrow(sources.rest.trimStart());
    const targets = arrow && consumeNodeGroup(arrow.rest.trimStart(), graph, groups);
    if (!targets) return;
    if (graph.edges.length + sources.ids.length * targets.ids.length > MOST_EDGES) {
      throw new Error(`A diagram of more than ${MOST_EDGES} arrows cannot be drawn.`);
    }
    const { rest: _, ...properties } = arrow;
    for (const source of sources.ids) {
      for (const target of targets.ids) graph.edges.push({ source, target, ...properties });
    }
    sources = targets;
  }
}

/** Reads nodes joined by "&". */
function consumeNodeGroup(
  text: string,
  graph: MermaidGraph,
  groups: OpenGroups,
): { ids: string[]; rest: string } | undefined {
  let node = consumeNode(text, graph, groups);
  if (!node) return undefined;
  const ids = [node.id];
  let { rest } = node;
  while (rest.trimStart().startsWith('&')) {
    node = consumeNode(rest.trimStart().slice(1).trimStart(), graph, groups);
    if (!node) break;
    ids.push(node.id);
    ({ rest } = node);
  }
  return { ids, rest };
}

/** Reads a node with its shape and class. One that is only named and known already stays as and where it is. */
function consumeNode(
  text: string,
  graph: MermaidGraph,
  groups: OpenGroups,
): { id: string; rest: string } | undefined {
  const id = BARE_NODE_REGEX.exec(text)?.[0];
  if (!id) return undefined;
  let rest = text.slice(id.length);
  const shaped = consumeShape(rest);
  if (shaped) {
    registerNode({ id, label: shaped.label, shape: shaped.shape }, graph, groups);
    ({ rest } = shaped);
  } else if (!graph.nodes.has(id)) {
    registerNode({ id, label: id, shape: 'rectangle' }, graph, groups);
  }
  const [shorthand, className] = CLASS_SHORTHAND_REGEX.exec(rest) ?? [];
  if (!shorthand || !className) return { id, rest };
  graph.classAssignments.set(id, className);
  return { id, rest: rest.slice(shorthand.length) };
}

function consumeShape(text: string): { label: string; shape: NodeShape; rest: string } | undefined {
  for (const { pattern, shape } of NODE_PATTERNS) {
    const [match, label] = pattern.exec(text) ?? [];
    if (match && label) return { label: normalizeBrTags(label), shape, rest: text.slice(match.length) };
  }
  return undefined;
}

/** The first mention of a node fixes its label and shape. */
function registerNode(node: MermaidNode, graph: MermaidGraph, groups: OpenGroups): void {
  if (!graph.nodes.has(node.id)) graph.nodes.set(node.id, node);
  trackInSubgraph(groups, node.id);
}

type Arrow = Omit<MermaidEdge, 'source' | 'target'> & { rest: string };

function consumeArrow(text: string): Arrow | undefined {
  for (const pattern of [ARROW_REGEX, ...LABELLED_ARROWS]) {
    const match = pattern.exec(text);
    if (!match) continue;
    const { start, operator = '', label = '' } = match.groups ?? {};
    return {
      ...(label.trim() && { label: normalizeBrTags(label.trim()) }),
      style: arrowStyleFromOp(operator),
      hasArrowStart: start === '<',
      hasArrowEnd: operator.endsWith('>'),
      rest: text.slice(match[0].length),
    };
  }
  return undefined;
}

/** An operator may have lost its beginning to a label in its middle. */
function arrowStyleFromOp(operator: string): EdgeStyle {
  if (operator.startsWith('=')) return 'thick';
  return /^-?\./.test(operator) ? 'dotted' : 'solid';
}
