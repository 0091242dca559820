import { expect, test } from 'vitest';
import { fuzzyScore } from './fuzzy-score.ts';

test.each([
  ['Bugfix for login', 'fix login', 1],
  ['Bugfix for login', 'login fix', 0],
  ['Bugfix for login', 'LOG', 1],
  ['login', 'login login', 0],
  ['a b', 'ab', 0],
  ['read-only mode', 'read/mode', 1],
  ['read-only mode', '"read-only"', 1],
  ['read only mode', '"read-only"', 0],
  ['Überblick für März', 'über märz', 1],
  ["don't panic", "don't", 1],
  ['anything', '', 0],
  ['any  thing', '  ', 0],
  ['what?!', '?!', 0],
])('%j for the query %j scores %i', (text, query, score) => {
  expect(fuzzyScore(text, query)).toBe(score);
});
