import { expect, test } from 'vitest';
import { reasonOf } from './reason-of.ts';

const refused = new Error('connect ECONNREFUSED 127.0.0.1:9');

test.each<[what: string, thrown: unknown, expected: string]>([
  ['what fetch hides', new TypeError('fetch failed', { cause: refused }), refused.message],
  [
    'the code where several addresses were tried',
    new TypeError('fetch failed', {
      cause: Object.assign(new AggregateError([refused]), { code: 'ECONNREFUSED' }),
    }),
    'ECONNREFUSED',
  ],
  [
    'the own text of any other error',
    new Error('The chat could not be created. The drive is away.', {
      cause: new Error('ENOSPC: no space left'),
    }),
    'The chat could not be created. The drive is away.',
  ],
  ['that nothing is known', new Error(''), 'Unknown error'],
  ['what is no error', 'stopped', 'stopped'],
])('tells %s', (_what, thrown, expected) => {
  expect(reasonOf(thrown)).toBe(expected);
});
