import { expect, test } from 'vitest';
import { cleanLines } from '../flowchart/parse-mermaid.ts';
import { layoutClassDiagram } from './layout-class-diagram.ts';
import { parseClassDiagram } from './parse-class-diagram.ts';
import { parseClassMember, piecesOfMember } from './parse-class-member.ts';
import { parseClassRelationship } from './parse-class-relationship.ts';

const parse = (text: string) => parseClassDiagram(cleanLines(`classDiagram\n${text}`));

test.each([
  ['-number radius', '- radius: number'],
  ['radius', 'radius'],
  ['+ radius : number', '+ radius: number'],
  ['-List~int~ items;', '- items: List~int~'],
  ['~String first name', '~ first name: String'],
  ['+area() number', '+ area(): number'],
  ['+area(): number', '+ area(): number'],
  ['#find(id, all)', '# find(id, all)'],
  ['+makeSound()* void', '+ makeSound(): void', 'abstract'],
  ['makeSound()*', 'makeSound()', 'abstract'],
  ['+getId()$', '+ getId()', 'static'],
  ['+create() Shape$', '+ create(): Shape', 'static'],
  ['someField$', 'someField', 'static'],
])('the member %j reads %j', (text, shown, kind?: string) => {
  const member = parseClassMember(text);
  const { mark = '', name = '', type } = member ? piecesOfMember(member) : {};
  expect(`${mark}${name}${type ? `: ${type}` : ''}`).toBe(shown);
  expect(member).toMatchObject({ isStatic: kind === 'static', isAbstract: kind === 'abstract' });
});

test.each([
  ['A <|-- B', 'inheritance', 'from'],
  ['A --|> B', 'inheritance', 'to'],
  ['A <|.. B', 'realization', 'from'],
  ['A ..|> B', 'realization', 'to'],
  ['A *-- B', 'composition', 'from'],
  ['A --* B', 'composition', 'to'],
  ['A o-- B', 'aggregation', 'from'],
  ['A --o B', 'aggregation', 'to'],
  ['A --> B', 'association', 'to'],
  ['A <-- B', 'association', 'from'],
  ['A ..> B', 'dependency', 'to'],
  ['A <.. B', 'dependency', 'from'],
  ['A -- B', 'association', 'to'],
])('%s is a relationship of the type %s, marked at its end "%s"', (line, type, markerAt) => {
  expect(parseClassRelationship(line)).toEqual({ from: 'A', to: 'B', type, markerAt });
});

test.each(['A .. B', 'A-->B', 'A <. B', 'A toString B', 'note "A -- B"'])('%s is no relationship', (line) => {
  expect(parseClassRelationship(line)).toBeUndefined();
});

test('classes', () => {
  const { classes, relationships, namespaces } = parse(`
    Customer "1" --> "*" Order : places
    Order : +int total
    Order : x -- y
    class Box~T~:::hot {
      <<interface>>
      T content
      +open() T
    }
    Box~T~ <|-- Crate
    class Empty {}
    class Marked { <<abstract>> }
    namespace shop {
      class Order
    }
    direction LR
    Order:::hot`);
  expect(classes.map(({ id, label, annotation }) => [id, label, annotation])).toEqual([
    ['Customer', 'Customer', undefined],
    ['Order', 'Order', undefined],
    ['Box', 'Box<T>', 'interface'],
    ['Crate', 'Crate', undefined],
    ['Empty', 'Empty', undefined],
    ['Marked', 'Marked', 'abstract'],
  ]);
  expect(classes.map(({ attributes, methods }) => [attributes.length, methods.length]).slice(1, 3)).toEqual([
    [1, 0],
    [1, 1],
  ]);
  expect(relationships).toMatchObject([
    { from: 'Customer', to: 'Order', fromCardinality: '1', toCardinality: '*', label: 'places' },
    { from: 'Box', to: 'Crate' },
  ]);
  expect(namespaces).toEqual([{ name: 'shop', classIds: ['Order'] }]);
});

test('boxes have room for their members, and the general class stands above the special ones', () => {
  const { classes, relationships } = layoutClassDiagram(
    parse(`
      Animal <|-- Dog
      Animal : +makeSound() void
      class Dog { <<final>> }`),
  );
  const [animal, dog] = classes;
  expect(animal).toMatchObject({ width: expect.closeTo(141.4), height: 32 + 8 + 28 });
  expect(dog).toMatchObject({ width: 120, height: 48 + 8 + 8 });
  expect(dog?.y).toBeGreaterThan((animal?.y ?? 0) + 100);
  expect(relationships[0]?.points[0]?.y).toBe((animal?.y ?? 0) + (animal?.height ?? 0));
  expect(relationships[0]?.points.at(-1)?.y).toBe(dog?.y);
});
