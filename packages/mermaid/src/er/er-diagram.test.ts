import { expect, test } from 'vitest';
import { cleanLines } from '../flowchart/parse-mermaid.ts';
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

test.each(['A ||--o{ B', 'A |--|| B : x', 'A |||--|| B : x', 'A oo--|| B : x', 'A -- B : x', 'A||--||B : x'])(
  '%s draws nothing',
  (line) => {
    expect(parse(line)).toEqual({ entities: [], relationships: [] });
  },
);

test.each([
  ['places', 'places'],
  ['"is in"', 'is in'],
  ["'is in'", 'is in'],
  ['one<br>two', 'one\ntwo'],
])('the label %j reads %j', (text, label) => {
  expect(parse(`A ||--|| B : ${text}`).relationships).toMatchObject([{ label }]);
});

test('entities', () => {
  const { entities } = parse(`
    ORDER ||--|{ LINE-ITEM : contains
    ORDER {
      int id PK "the<br/>PK"
      string email uk
      int both PK, FK
      alone
    }
    ORDER{
      text note
    }
    OPEN {
    A ||--|| B : x`);
  expect(entities).toEqual([
    {
      id: 'ORDER',
      label: 'ORDER',
      attributes: [
        { type: 'int', name: 'id', keys: ['PK'], comment: 'the\nPK' },
        { type: 'string', name: 'email', keys: ['UK'] },
        { type: 'int', name: 'both', keys: ['FK'] },
        { type: 'text', name: 'note', keys: [] },
      ],
    },
    { id: 'LINE-ITEM', label: 'LINE-ITEM', attributes: [] },
    { id: 'OPEN', label: 'OPEN', attributes: [{ type: 'A', name: '||--||', keys: [] }] },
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
