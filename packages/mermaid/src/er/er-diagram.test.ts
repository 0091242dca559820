import { expect, test } from 'vitest';
import { cleanLines } from '../reading/clean-lines.ts';
import { layoutErDiagram } from './layout-er-diagram.ts';
import { parseErDiagram } from './parse-er-diagram.ts';
import { renderCardinality } from './render-cardinality.ts';

const parse = (text: string) => parseErDiagram(cleanLines(`erDiagram\n${text}`));

test.each([
  ['||--||', 'one', 'one', true],
  ['|o--o|', 'zero-one', 'zero-one', true],
  ['}|..|{', 'many', 'many', false],
  ['}o--o{', 'zero-many', 'zero-many', true],
])('%s joins %s to %s', (connector, cardinality1, cardinality2, identifying) => {
  expect(parse(`A ${connector} B : x`).relationships).toEqual([
    { entity1: 'A', entity2: 'B', cardinality1, cardinality2, identifying, label: 'x' },
  ]);
});

test.each(['class', 'style', 'direction'])('"%s" may be the name of an entity', (name) => {
  expect(parse(`${name} ||--o{ B : x`).relationships).toMatchObject([{ entity1: name, entity2: 'B' }]);
});

test.each([
  ...['A |--|| B : x', 'A |||--|| B : x', 'A oo--|| B : x', 'A -- B : x', 'A one to many B : x', 'two words'],
  ...['}', 'A {\nint id NOT NULL\n}', 'A {\nid\n}', 'A {'],
])('refuses a diagram with the line %j', (line) => {
  expect(() => parse(`X ||--|| Y : x\n${line}`)).toThrow(/cannot be drawn|has no "}"/);
});

test.each([
  ['places', 'places'],
  ['"is in"', 'is in'],
  ["'is in'", 'is in'],
  ['one<br>two', 'one\ntwo'],
  ['""', ''],
])('the label %j reads %j', (text, label) => {
  expect(parse(`A||--||"B": ${text}`).relationships).toMatchObject([{ label }]);
});

test('entities', () => {
  const { entities } = parse(`
    direction LR
    ORDER ||--|{ LINE-ITEM : contains
    ORDER {
      int id PK "the<br/>PK"
      string(50) email uk
      int both PK, FK
    }
    ORDER{
      text note
    }
    "Line item" {}
    p[Person] {
      int[] ages
    }
    ORDER ||--|| p
    ALONE`);
  expect(entities).toEqual([
    {
      id: 'ORDER',
      label: 'ORDER',
      attributes: [
        { type: 'int', name: 'id', keys: ['PK'], comment: 'the\nPK' },
        { type: 'string(50)', name: 'email', keys: ['UK'] },
        { type: 'int', name: 'both', keys: ['PK', 'FK'] },
        { type: 'text', name: 'note', keys: [] },
      ],
    },
    { id: 'LINE-ITEM', label: 'LINE-ITEM', attributes: [] },
    { id: 'Line item', label: 'Line item', attributes: [] },
    { id: 'p', label: 'Person', attributes: [{ type: 'int[]', name: 'ages', keys: [] }] },
    { id: 'ALONE', label: 'ALONE', attributes: [] },
  ]);
});

test('entities stand side by side, with a line and a label for each relationship', () => {
  const { entities, relationships } = layoutErDiagram(
    parse(`
      A ||--o{ B : one
      A ||--o{ B : two
      A {
        varchar a_name_of_some_length PK
      }`),
  );
  const [a, b] = entities;
  expect([a?.width, b?.width]).toEqual([expect.closeTo(34 * 6.6 + 28), 140]);
  expect([a?.height, b?.height]).toEqual([56, 56]);
  const [one, two] = relationships;
  for (const { points } of relationships) {
    expect([points[0]?.x, points.at(-1)?.x]).toEqual([(a?.x ?? 0) + (a?.width ?? 0), b?.x]);
  }
  const distance = Math.abs((one?.labelPosition?.y ?? 0) - (two?.labelPosition?.y ?? 0));
  expect(distance).toBeGreaterThan(20);
});

test('a crow’s foot opens towards the entity', () => {
  const drawing = renderCardinality('zero-many', { x: 100, y: 0 }, { x: 0, y: 0 });
  const lines = Array.from(
    drawing.matchAll(/x1="([^"]+)" y1="([^"]+)" x2="([^"]+)" y2="([^"]+)"/g),
    (match) => match.slice(1).map((value) => Math.abs(Number(value))),
  );
  expect(lines).toEqual([
    [96, 7, 84, 0],
    [96, 0, 84, 0],
    [96, 7, 84, 0],
  ]);
  expect(drawing).toContain('cx="80"');
});
