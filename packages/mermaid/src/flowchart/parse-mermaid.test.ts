import { expect, test } from 'vitest';
import { parseMermaid } from './parse-mermaid.ts';

test.each([
  ['', 'Empty mermaid diagram'],
  [' \n%% only a comment\n', 'Empty mermaid diagram'],
  ...['graph', 'graph TD;', 'flowchart UP', '```mermaid', 'sequenceDiagram', 'stateDiagram-v2 LR'].map(
    (header) => [
      `${header}\nA --> B`,
      `Invalid mermaid header: "${header}". Expected "graph TD", "flowchart LR", "stateDiagram-v2", etc.`,
    ],
  ),
])('refuses %j', (text, message) => {
  expect(() => parseMermaid(text)).toThrow(message);
});

test.each([
  ['graph TD', 'TD'],
  ['%%{init: {"theme": "dark"}}%%\r\n\r\n  FLOWCHART   lr  \r\n', 'LR'],
  ['graph TB\ndirection RL', 'RL'],
  ['STATEDIAGRAM-V2', 'TD'],
  ['stateDiagram\ndirection lr', 'LR'],
])('%j runs %s', (text, direction) => {
  expect(parseMermaid(text).direction).toBe(direction);
});

/** Writes each edge as `A solid -> B: label`. */
function edgesOf(text: string): string[] {
  return parseMermaid(text).edges.map(({ source, target, label, style, hasArrowStart, hasArrowEnd }) => {
    const line = `${source} ${style} ${hasArrowStart ? '<' : ''}-${hasArrowEnd ? '>' : ''} ${target}`;
    return label === undefined ? line : `${line}: ${label}`;
  });
}

test.each([
  ['A --> B', 'A solid -> B'],
  ['A --- B', 'A solid - B'],
  ['A -.-> B', 'A dotted -> B'],
  ['A -.- B', 'A dotted - B'],
  ['A ==> B', 'A thick -> B'],
  ['A === B', 'A thick - B'],
  ['A <--> B <-.-> C <==> D', 'A solid <-> B', 'B dotted <-> C', 'C thick <-> D'],
  ['A --->B', 'A solid -> B'],
  ['A -----> B ====> C -...-> D ---- E', 'A solid -> B', 'B thick -> C', 'C dotted -> D', 'D solid - E'],
  ['A-->B', 'A solid -> B'],
  [
    'A-->B-.->C==>D---E<-->F',
    'A solid -> B',
    'B dotted -> C',
    'C thick -> D',
    'D solid - E',
    'E solid <-> F',
  ],
  ['front-end-->back-end', 'front-end solid -> back-end'],
  ['A-->B[x]', 'A solid -> B'],
  ['A-->|yes|B', 'A solid -> B: yes'],
  ['A -->|yes| B', 'A solid -> B: yes'],
  ['A ---|a <br/> b| B', 'A solid - B: a \n b'],
  ['A -->| | B', 'A solid -> B'],
  ['A -- yes --> B', 'A solid -> B: yes'],
  ['A -- "not (yet)" --- B', 'A solid - B: not (yet)'],
  ['A--yes-->B', 'A solid -> B: yes'],
  ['A{ok?}--no way--->B', 'A solid -> B: no way'],
  ['A -. maybe .-> B == sure ==> C', 'A dotted -> B: maybe', 'B thick -> C: sure'],
  ['A & B --> C & D', 'A solid -> C', 'A solid -> D', 'B solid -> C', 'B solid -> D'],
  ['A --> B --> A', 'A solid -> B', 'B solid -> A'],
  ['A --> B;', 'A solid -> B'],
  ['A --> B; B --> C', 'A solid -> B'],
  ['A:::hot --> B(b):::cold --> C', 'A solid -> B', 'B solid -> C'],
  ['A --> |yes| B'],
  ['A --> ?'],
  ['--> B'],
])('%j has the edges %j', (line, ...edges) => {
  expect(edgesOf(`graph TD\n${line}`)).toEqual(edges);
});

test.each([
  ['A', 'rectangle', 'A'],
  ['A[text]', 'rectangle', 'text'],
  ['A(text)', 'rounded', 'text'],
  ['A([text])', 'stadium', 'text'],
  ['A((text))', 'circle', 'text'],
  ['A(((text)))', 'doublecircle', 'text'],
  ['A[[text]]', 'subroutine', 'text'],
  ['A[(text)]', 'cylinder', 'text'],
  ['A{text}', 'diamond', 'text'],
  ['A{{text}}', 'hexagon', 'text'],
  ['A>text]', 'asymmetric', 'text'],
  ['A[/text\\]', 'trapezoid', 'text'],
  ['A[\\text/]', 'trapezoid-alt', 'text'],
  ['A[/text/]', 'rectangle', '/text/'],
  ['A["one<br>two\\nthree <sub>4</sub>"]', 'rectangle', 'one\ntwo\nthree 4'],
  ['A["a[0] = f(x)"] --> B', 'rectangle', 'a[0] = f(x)'],
  ['A("f(x)") --> B', 'rounded', 'f(x)'],
  ['A["quoted" and more]', 'rectangle', '"quoted" and more'],
  ['A[(1) Read] --> B[(Store)]', 'rectangle', '(1) Read'],
  ['A[/in/]:::hot --> B[\\out\\] --> C[/x\\]', 'rectangle', '/in/'],
  ['A([1] first) & B([b]) --> C', 'rounded', '[1] first'],
  ['A[(rows[0])] --> B[(Store)]', 'cylinder', 'rows[0]'],
])('%s is a %s with the label %j', (line, shape, label) => {
  expect(parseMermaid(`graph TD\n${line}`).nodes.get('A')).toEqual({ id: 'A', label, shape });
});

test('the first mention of a node counts, and unknown statements draw nothing', () => {
  const { nodes, edges } = parseMermaid(`graph TD
    A[First] --> B
    A[Changed] --> B[Bob]
    click A "https://example.com"
    linkStyle 0 stroke:#f00
    accTitle: A title`);
  expect([...nodes.values()].map(({ label }) => label)).toEqual(['First', 'B']);
  expect(edges).toHaveLength(2);
});

test('classes and styles', () => {
  const { classDefs, classAssignments, nodeStyles, nodes } = parseMermaid(`graph TD
    classDef hot fill:#f9f,stroke:#333,stroke-width:2px;
    classDef hot fill : red , nonsense, :x, y:
    class A,B hot;
    class C, D hot
    A:::other --> B
    style A fill:#f00
    style A,B stroke:#000`);
  expect(classDefs).toEqual(new Map([['hot', { fill: 'red' }]]));
  expect(Object.fromEntries(classAssignments)).toEqual({ A: 'other', B: 'hot', C: 'hot', D: 'hot' });
  expect(Object.fromEntries(nodeStyles)).toEqual({
    A: { fill: '#f00', stroke: '#000' },
    B: { stroke: '#000' },
  });
  expect([...nodes.keys()]).toEqual(['A', 'B']);
});

test('subgraphs', () => {
  const { subgraphs, nodes } = parseMermaid(`flowchart LR
    outside
    subgraph Backend API
      direction tb
      A --> outside
      subgraph inner-one ["The <b>inner</b> one"]
        B[b]
        A[again]
      end
    end
    end
    subgraph "Quoted title"
    end
    subgraph 前端
    end
    subgraph never closed
      C`);
  expect(subgraphs).toEqual([
    {
      id: 'Backend_API',
      label: 'Backend API',
      direction: 'TB',
      nodeIds: ['A'],
      children: [{ id: 'inner-one', label: 'The <b>inner</b> one', nodeIds: ['B', 'A'], children: [] }],
    },
    { id: 'Quoted_title', label: 'Quoted title', nodeIds: [], children: [] },
    { id: '前端', label: '前端', nodeIds: [], children: [] },
  ]);
  expect([...nodes.keys()]).toEqual(['outside', 'A', 'B', 'C']);
});

test('state diagrams', () => {
  const { nodes, edges, subgraphs } = parseMermaid(`stateDiagram-v2
    [*] --> Idle
    Idle-->Active: start
    state "In use" as Active2
    Idle : Waiting
    Review:::hot --> Idle
    state "At work" as Active {
      direction LR
      [*] --> Busy : go
      Busy --> [*]
    }
    Active --> [*]
    Late : Comes late
    [*] --> A --> B
    note right of Idle
      Careful: this is no state
    end note
    note left of Idle : nor this
    }`);
  expect([...nodes.values()].map(({ id, label, shape }) => [id, label, shape])).toEqual([
    ['_start', '', 'state-start'],
    ['Idle', 'Idle', 'rounded'],
    ['Active2', 'In use', 'rounded'],
    ['Review', 'Review', 'rounded'],
    ['_start2', '', 'state-start'],
    ['Busy', 'Busy', 'rounded'],
    ['_end', '', 'state-end'],
    ['_end2', '', 'state-end'],
    ['Late', 'Comes late', 'rounded'],
  ]);
  expect(edges.map(({ source, target, label }) => [source, target, label])).toEqual([
    ['_start', 'Idle', undefined],
    ['Idle', 'Active', 'start'],
    ['Review', 'Idle', undefined],
    ['_start2', 'Busy', 'go'],
    ['Busy', '_end', undefined],
    ['Active', '_end2', undefined],
  ]);
  expect(subgraphs).toEqual([
    { id: 'Active', label: 'At work', direction: 'LR', nodeIds: ['_start2', 'Busy', '_end'], children: [] },
  ]);
});

test('a state that is never closed keeps its arrows', () => {
  const { nodes, edges, subgraphs } = parseMermaid(`stateDiagram-v2
    Idle --> Active
    state "At work" as Active {
      Busy --> Done`);
  expect([...nodes.values()].map(({ label }) => label)).toEqual(['Idle', 'Busy', 'Done', 'At work']);
  expect([edges.length, subgraphs.length]).toEqual([2, 0]);
});

test('refuses what no memory would hold', () => {
  const many = Array.from({ length: 5000 }, (_, index) => `n${index}`).join('&');
  expect(() => parseMermaid(`graph TD\n${many} --> ${many}`)).toThrow('more than 10000 arrows');
});

// Reading them step by step would outlast the test.
test.each(['A', 'A[', 'A -->|', 'class A', 'style A', 'subgraph A ['])(
  'reads %s and many blanks',
  (start) => {
    expect(() => parseMermaid(`graph TD\n${start}${' '.repeat(1_000_000)}x`)).not.toThrow();
  },
);
