import { normalizeBrTags } from '../drawing/formatted-text.ts';
import { emptyGraph, toDirection, type MermaidGraph, type MermaidSubgraph } from './graph.ts';
import { closeGroup, openGroup, trackInSubgraph, type OpenGroups } from './open-groups.ts';

/** What a state diagram is read into. */
interface Reader {
  graph: MermaidGraph;
  groups: OpenGroups;
  /** Every state that holds states, closed ones included. */
  composites: Set<string>;
  /** How many of each kind there are. */
  pseudoStates: { start: number; end: number };
}

const ID = String.raw`[\w-]+`;
/** A class behind a state says nothing here. */
const STATE = String.raw`(\[\*\]|${ID})(?::::${ID})?`;

const DIRECTION = /^direction\s+(TD|TB|LR|BT|RL)$/i;
const COMPOSITE = /^state\s+(?:"([^"]+)"\s+as\s+)?(\w+)\s*\{$/;
const ALIAS = /^state\s+"([^"]+)"\s+as\s+(\w+)$/;
const TRANSITION = RegExp(String.raw`^${STATE}\s*-->\s*${STATE}(?:\s*:\s*(.*))?$`);
const DESCRIPTION = RegExp(String.raw`^(${ID})\s*:(?!::)\s*(.+)$`);
/** The text of such a note stands on lines of its own, which could pass for descriptions. */
const LONG_NOTE = /^note\s+(?:left|right)\s+of\s+[^:]+$/i;
const END_OF_NOTE = /^end\s*note$/i;

/** Reads the lines of a state diagram, its header first. */
export function parseStateDiagram(lines: string[]): MermaidGraph {
  const reader: Reader = {
    graph: emptyGraph('TD'),
    groups: [],
    composites: new Set(),
    pseudoStates: { start: 0, end: 0 },
  };
  let isNote = false;
  for (const line of lines.slice(1)) {
    if (isNote) isNote = !END_OF_NOTE.test(line);
    else if (LONG_NOTE.test(line)) isNote = true;
    else readLine(line, reader);
  }
  restoreLostStates(reader);
  return reader.graph;
}

/** A state that was never closed is drawn without what it holds, or arrows would lead to nothing. */
function restoreLostStates({ graph, groups }: Reader): void {
  const ends = new Set(graph.edges.flatMap(({ source, target }) => [source, target]));
  const restore = ({ id, label, children }: MermaidSubgraph) => {
    if (ends.has(id)) graph.nodes.set(id, { id, label, shape: 'rounded' });
    children.forEach(restore);
  };
  groups.forEach(restore);
}

function readLine(line: string, reader: Reader): void {
  const { graph, groups, composites } = reader;
  const [, direction] = DIRECTION.exec(line) ?? [];
  if (direction) {
    (groups.at(-1) ?? graph).direction = toDirection(direction);
    return;
  }
  const [, title, composite] = COMPOSITE.exec(line) ?? [];
  if (composite) {
    openGroup(groups, composite, title ? normalizeBrTags(title) : composite);
    composites.add(composite);
    graph.nodes.delete(composite);
    return;
  }
  if (line === '}') {
    closeGroup(groups, graph);
    return;
  }
  const [, label, alias] = ALIAS.exec(line) ?? [];
  if (label && alias) {
    registerStateNode(alias, label, reader);
    return;
  }
  const [, source, target, event = ''] = TRANSITION.exec(line) ?? [];
  if (source && target) {
    graph.edges.push({
      source: source === '[*]' ? addPseudoState('start', reader) : ensureStateNode(source, reader),
      target: target === '[*]' ? addPseudoState('end', reader) : ensureStateNode(target, reader),
      ...(event.trim() && { label: normalizeBrTags(event.trim()) }),
      style: 'solid',
      hasArrowStart: false,
      hasArrowEnd: true,
    });
    return;
  }
  const [, described, description] = DESCRIPTION.exec(line) ?? [];
  if (described && description) registerStateNode(described, description, reader);
}

/** Each `[*]` is a dot of its own. */
function addPseudoState(kind: 'start' | 'end', { graph, groups, pseudoStates }: Reader): string {
  pseudoStates[kind] += 1;
  const id = pseudoStates[kind] === 1 ? `_${kind}` : `_${kind}${pseudoStates[kind]}`;
  graph.nodes.set(id, { id, label: '', shape: `state-${kind}` });
  trackInSubgraph(groups, id);
  return id;
}

/** Adds a state that an arrow names, unless it holds states itself. */
function ensureStateNode(id: string, reader: Reader): string {
  if (!reader.composites.has(id)) registerStateNode(id, id, reader);
  return id;
}

/** The first mention of a state fixes its label. */
function registerStateNode(id: string, label: string, { graph, groups }: Reader): void {
  if (!graph.nodes.has(id)) {
    graph.nodes.set(id, { id, label: normalizeBrTags(label.trim()), shape: 'rounded' });
  }
  trackInSubgraph(groups, id);
}
