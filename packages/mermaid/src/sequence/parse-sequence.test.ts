import { expect, test } from 'vitest';
import { parseSequenceDiagram } from './parse-sequence.ts';

const parse = (...lines: string[]) => parseSequenceDiagram(['sequenceDiagram', ...lines]);

test.each([
  ['A->>B: hi', 'solid', 'filled'],
  ['A-->>B: hi', 'dashed', 'filled'],
  ['A->B: hi', 'solid', 'open'],
  ['A --> B : hi', 'dashed', 'open'],
  ['A-)B: hi', 'solid', 'open'],
  ['A--)B: hi', 'dashed', 'open'],
  ['A-xB: hi', 'solid', 'filled'],
  ['A--xB: hi', 'dashed', 'filled'],
])('%s is a %s line with a %s head', (line, lineStyle, arrowHead) => {
  expect(parse(line).steps).toMatchObject([{ from: 'A', to: 'B', label: 'hi', lineStyle, arrowHead }]);
});

test.each(['web-xyz', 'api-x'])('%s is a name, and no arrow', (name) => {
  for (const arrow of ['->>', '-->>', '->', '-)']) {
    expect(parse(`${name}${arrow}DB: x`).steps).toMatchObject([{ from: name, to: 'DB' }]);
    expect(parse(`DB${arrow}${name}: x`).steps).toMatchObject([{ from: 'DB', to: name }]);
  }
});

test.each(['A->>B', 'A->>B:', 'autonumber', 'activate A', 'end', 'else x', 'title: x', 'participant'])(
  '%s draws nothing',
  (line) => {
    expect(parse(line)).toEqual({ actors: [], steps: [] });
  },
);

test.each(['loopback->>B: x', 'options->>B: x', 'end->>B: x', 'else->>B: x', 'Notes->>B: x'])(
  '%s is a message',
  (line) => {
    expect(parse('loop', line, 'end').steps.map(({ kind }) => kind)).toEqual(['open', 'message', 'close']);
  },
);

test('actors look as they do when they are first named', () => {
  const { actors } = parse(
    'actor U as "The<br>user"',
    'U->>A: x',
    'participant A as Too late',
    'Note over B, C: text',
    'participant D',
  );
  expect(actors).toEqual([
    { id: 'U', label: 'The\nuser', type: 'actor' },
    ...['A', 'B', 'C', 'D'].map((id) => ({ id, label: id, type: 'participant' })),
  ]);
});

test('steps keep their order, and blocks that never end are lost', () => {
  const { steps } = parse(
    'alt it works',
    'A->>+B: one: two',
    'note LEFT OF A: text',
    'else',
    'opt never ends',
    'B-->>-A: three',
    'and lost as well',
  );
  expect(steps).toMatchObject([
    { label: 'one: two', activate: true, deactivate: false },
    { kind: 'note', position: 'left', actorIds: ['A'], text: 'text' },
    { label: 'three', activate: false, deactivate: true },
  ]);
  expect(parse('par', 'loop x y', 'end', 'and b', 'end').steps).toEqual([
    { kind: 'open', type: 'par', label: '' },
    { kind: 'open', type: 'loop', label: 'x y' },
    { kind: 'close' },
    { kind: 'section', label: 'b' },
    { kind: 'close' },
  ]);
});
