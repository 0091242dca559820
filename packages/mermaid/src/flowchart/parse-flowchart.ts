import { normalizeBrTags } from '../drawing/formatted-text.ts';
import { emptyGraph, toDirection, type MermaidGraph, type StyleRecord } from './graph.ts';
import { closeGroup, openGroup, type OpenGroups } from './open-groups.ts';
import { parseEdgeLine } from './parse-edge-line.ts';

/** Reads the lines of a flowchart, its header first. */
export function parseFlowchart(lines: string[]): MermaidGraph {
  const [header = '', ...body] = lines;
  const [, direction] = /^(?:graph|flowchart)\s+(TD|TB|LR|BT|RL)$/i.exec(header) ?? [];
  if (!direction) {
    throw new Error(
      `Invalid mermaid header: "${header}". Expected "graph TD", "flowchart LR", "stateDiagram-v2", etc.`,
    );
  }
  const graph = emptyGraph(toDirection(direction));
  const groups: OpenGroups = [];
  for (const line of body) {
    // Statements may end like those of a program.
    const statement = line.endsWith(';') ? line.slice(0, -1).trimEnd() : line;
    const known = STATEMENTS.find(({ pattern }) => pattern.test(statement));
    if (!known) {
      parseEdgeLine(statement, graph, groups);
      continue;
    }
    const [, first = '', second = ''] = known.pattern.exec(statement) ?? [];
    known.run(first, second, graph, groups);
  }
  return graph;
}

interface Statement {
  pattern: RegExp;
  run: (first: string, second: string, graph: MermaidGraph, groups: OpenGroups) => void;
}

const IDS = String.raw`[\w-]+(?:\s*,\s*[\w-]+)*`;

const STATEMENTS: Statement[] = [
  {
    pattern: /^classDef\s+([\w-]+)\s+(.+)$/,
    run: (name, style, { classDefs }) => classDefs.set(name, parseStyleProps(style)),
  },
  {
    pattern: RegExp(String.raw`^class\s+(${IDS})\s+([\w-]+)$`),
    run: (ids, name, { classAssignments }) => {
      for (const id of splitIds(ids)) classAssignments.set(id, name);
    },
  },
  {
    pattern: RegExp(String.raw`^style\s+(${IDS})\s+(.+)$`),
    run: (ids, style, { nodeStyles }) => {
      for (const id of splitIds(ids)) {
        nodeStyles.set(id, { ...nodeStyles.get(id), ...parseStyleProps(style) });
      }
    },
  },
  {
    pattern: /^direction\s+(TD|TB|LR|BT|RL)$/i,
    run: (direction, _rest, graph, groups) => {
      (groups.at(-1) ?? graph).direction = toDirection(direction);
    },
  },
  {
    pattern: /^subgraph\s+(.+)$/,
    run: (title, _rest, _graph, groups) => {
      const [, id = idOfTitle(title), label = title] = /^([\w-]+)\s*\[(.+)\]$/.exec(title) ?? [];
      openGroup(groups, id, normalizeBrTags(label));
    },
  },
  { pattern: /^end$/, run: (_first, _second, graph, groups) => closeGroup(groups, graph) },
  // A word that no arrow follows begins a statement which changes nothing that is drawn, such as `click` or `linkStyle`.
  { pattern: /^\w+(?:\s+[^\s&<=-]|:(?!::))/, run: () => {} },
];

function splitIds(ids: string): string[] {
  return ids.split(',').map((id) => id.trim());
}

/** Gives "Backend_API" for "Backend API". A title without any Latin letter is its own id. */
function idOfTitle(title: string): string {
  const words = title.replaceAll(/\s+/g, '_');
  return words.replaceAll(/\W/g, '') || words;
}

/** Reads "fill:#f9f,stroke:#333". A comma ends a value. */
function parseStyleProps(text: string): StyleRecord {
  const properties = text.split(',').flatMap((piece) => {
    const [, name = '', value = ''] = /^([^:]+):(.*)$/s.exec(piece) ?? [];
    return name.trim() && value.trim() ? [[name.trim(), value.trim()]] : [];
  });
  return Object.fromEntries(properties);
}
