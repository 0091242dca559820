import { normalizeBrTags } from '../drawing/formatted-text.ts';

const KEYS = ['PK', 'FK', 'UK'] as const;

export interface ErAttribute {
  type: string;
  name: string;
  /** As often and in the order as written. */
  keys: (typeof KEYS)[number][];
  comment?: string;
}

export interface ErEntity {
  id: string;
  label: string;
  attributes: ErAttribute[];
}

export type Cardinality = 'one' | 'zero-one' | 'many' | 'zero-many';

export interface ErRelationship {
  entity1: string;
  entity2: string;
  /** How many of the first belong to one of the second, and the other way round. */
  cardinality1: Cardinality;
  cardinality2: Cardinality;
  label: string;
  /** Drawn as a full line. */
  identifying: boolean;
}

export interface ParsedErDiagram {
  /** In the order in which they are first named. */
  entities: ErEntity[];
  relationships: ErRelationship[];
}

const BLOCK = /^(\S+?)\s*\{$/;
const RELATIONSHIP = /^(\S+)\s+([|o{}]+)(--|\.\.)([|o{}]+)\s+(\S+?)\s*:\s*(.+)$/;

/** Reads the lines of an entity-relationship diagram, its header first, and leaves out what it cannot read. */
export function parseErDiagram(lines: string[]): ParsedErDiagram {
  const entities = new Map<string, ErEntity>();
  const relationships: ErRelationship[] = [];
  let open: ErEntity | undefined;

  const findEntity = (id: string): ErEntity => {
    const found = entities.get(id) ?? { id, label: id, attributes: [] };
    entities.set(id, found);
    return found;
  };

  for (const line of lines.slice(1)) {
    if (open) {
      const attribute = parseAttribute(line);
      if (line === '}') open = undefined;
      else if (attribute) open.attributes.push(attribute);
      continue;
    }
    const [, name] = BLOCK.exec(line) ?? [];
    if (name) {
      open = findEntity(name);
      continue;
    }
    const relationship = parseRelationship(line);
    if (!relationship) continue;
    findEntity(relationship.entity1);
    findEntity(relationship.entity2);
    relationships.push(relationship);
  }
  return { entities: [...entities.values()], relationships };
}

function parseAttribute(line: string): ErAttribute | undefined {
  const [, type, name, rest = ''] = /^(\S+)\s+(\S+)(.*)$/.exec(line) ?? [];
  if (!type || !name) return undefined;
  const [quoted = '', comment] = /"([^"]*)"/.exec(rest) ?? [];
  const words = rest.replace(quoted, ' ').toUpperCase().split(/\s+/);
  return {
    type,
    name,
    keys: words.flatMap((word) => KEYS.filter((key) => key === word)),
    ...(comment && { comment: normalizeBrTags(comment) }),
  };
}

function parseRelationship(line: string): ErRelationship | undefined {
  const [, entity1, left = '', connector, right = '', entity2, label = ''] = RELATIONSHIP.exec(line) ?? [];
  const [cardinality1, cardinality2] = [readCardinality(left), readCardinality(right)];
  if (!entity1 || !entity2 || !cardinality1 || !cardinality2) return undefined;
  return {
    entity1,
    entity2,
    cardinality1,
    cardinality2,
    label: normalizeBrTags(label.trim().replace(/^["']/, '').replace(/["']$/, '')),
    identifying: connector === '--',
  };
}

/** Both signs of an end may stand in either order, since the left end mirrors the right one. */
function readCardinality(symbol: string): Cardinality | undefined {
  switch ([...symbol.replaceAll('{', '}')].toSorted().join('')) {
    case '||':
      return 'one';
    case 'o|':
      return 'zero-one';
    case '|}':
      return 'many';
    case 'o}':
      return 'zero-many';
    default:
      return undefined;
  }
}
