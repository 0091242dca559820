import { expect, test } from 'vitest';
import { generateUniqueSessionId } from './session-id.ts';
import { ADJECTIVES, NOUNS } from './slug-words.ts';

test('an id names the local day and two words, and gets a number when it is taken', () => {
  const lateEvening = new Date(2025, 0, 5, 23, 59);
  expect(generateUniqueSessionId([], lateEvening)).toMatch(/^250105-[a-z]+-[a-z]+$/);
  const all = ADJECTIVES.flatMap((adjective) => NOUNS.map((noun) => `250105-${adjective}-${noun}`));
  expect(generateUniqueSessionId(all, lateEvening)).toMatch(/^250105-[a-z]+-[a-z]+-2$/);
});
