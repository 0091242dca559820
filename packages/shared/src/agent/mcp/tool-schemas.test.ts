import { expect, test } from 'vitest';
import { findInvalidProperties } from './tool-schemas.ts';

const wrong = { properties: { 'due date': {} } };

test.each([
  [{ properties: { 'a.b-c_1': {}, [`${'a'.repeat(64)}`]: {}, tasks: { anyOf: [wrong] } } }, []],
  [{ properties: { é: {}, [`${'a'.repeat(65)}`]: {} } }, ['é', 'a'.repeat(65)]],
  [{ properties: { tasks: { items: wrong } } }, ['tasks[].due date']],
  [{ properties: { meta: { additionalProperties: wrong } } }, ['meta.<additionalProperties>.due date']],
  [{ items: wrong, additionalProperties: wrong }, ['[].due date', '<additionalProperties>.due date']],
  [{ items: [wrong], properties: [] }, []],
])('%j has wrong names at %j', (schema, paths) => {
  expect(findInvalidProperties(schema).map(({ path }) => path)).toEqual(paths);
});
