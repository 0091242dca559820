import { randomNumbers } from './random-flowchart.ts';

const LABELS = ['hi', 'GET /orders?page=1&limit=50 with a bearer token', 'two<br>lines', 'OK'];

/** Writes a sequence diagram with notes and nested blocks. */
export function randomSequence(seed: number): string {
  const next = randomNumbers(seed);
  const pick = <Value>(values: Value[]): Value | undefined => values[Math.floor(next() * values.length)];
  const actors = ['A', 'Bob', 'Cleo', 'Database'].slice(0, 1 + Math.floor(next() * 4));
  const lines = ['sequenceDiagram', ...actors.map((id) => `${pick(['participant', 'actor'])} ${id}`)];
  let depth = 0;
  for (let step = 0; step < 14; step++) {
    const [actor, other, chance] = [pick(actors), pick(actors), next()];
    if (chance < 0.5) lines.push(`${actor}${pick(['->>', '-->>+', '->>-', '-)'])}${other}: ${pick(LABELS)}`);
    else if (chance < 0.65)
      lines.push(`Note ${pick(['left of', 'right of', 'over'])} ${actor}: ${pick(LABELS)}`);
    else if (chance < 0.7) lines.push(`Note over ${actors.join(',')}: ${pick(LABELS)}`);
    else if (chance < 0.8) {
      if (depth > 0) lines.push(`else ${pick(['', 'something quite different'])}`);
    } else if (chance < 0.9) {
      lines.push(`${pick(['loop', 'alt'])} ${pick(LABELS)}`);
      depth++;
    } else if (depth > 0) {
      lines.push('end');
      depth--;
    }
  }
  return [...lines, ...Array.from({ length: depth }, () => 'end')].join('\n');
}
