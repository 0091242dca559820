import { ADJECTIVES, NOUNS } from '@zentrove/core/sessions/slug-words';
import { expect, test } from 'vitest';
import { generateUniqueSessionId, sanitizeSessionId, validateSessionId } from './session-id.ts';

test('an id names the local day and two words, and gets a number when it is taken', () => {
  const lateEvening = new Date(2025, 0, 5, 23, 59);
  expect(generateUniqueSessionId([], lateEvening)).toMatch(/^250105-[a-z]+-[a-z]+$/);
  const all = ADJECTIVES.flatMap((adjective) => NOUNS.map((noun) => `250105-${adjective}-${noun}`));
  expect(generateUniqueSessionId(all, lateEvening)).toMatch(/^250105-[a-z]+-[a-z]+-2$/);
});

test.each([
  ['250105-calm-river-2', undefined],
  ['abc_DEF-1', undefined],
  ['', 'Session ID is required'],
  [undefined, 'Session ID is required'],
  ['../x', 'path traversal'],
  ['a/', 'path traversal'],
  ['..', 'Invalid session ID format'],
  ['a b', 'Invalid session ID format'],
])('an id from outside, %j, is refused with %j', (id, message) => {
  const validate = () => validateSessionId(id);
  if (message) expect(validate).toThrow(message);
  else expect(validate).not.toThrow();
});

test('only the last part of a path counts as an id', () => {
  expect(['../../etc', 'abc/', undefined].map(sanitizeSessionId)).toEqual(['etc', 'abc', '']);
});
