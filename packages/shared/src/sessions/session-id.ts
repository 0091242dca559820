import { randomBytes, randomInt } from 'node:crypto';
import { ADJECTIVES, NOUNS } from './slug-words.ts';

/**
 * Draws an id such as "250105-calm-river". It names the session's folder: a listing sorts by day, and people can
 * tell their sessions apart.
 */
export function generateUniqueSessionId(takenIds: Iterable<string>, createdAt = new Date()): string {
  const taken = new Set(takenIds);
  const date = generateDatePrefix(createdAt);
  for (let attempt = 0; attempt < 100; attempt++) {
    const id = `${date}-${generateHumanSlug()}`;
    if (!taken.has(id)) return id;
    for (let number = 2; number <= 99; number++) {
      if (!taken.has(`${id}-${number}`)) return `${id}-${number}`;
    }
  }
  return `${date}-${generateHumanSlug()}-${randomBytes(2).toString('hex')}`;
}

/** Year, month and day in local time, two digits each. */
function generateDatePrefix(date: Date): string {
  return [date.getFullYear() % 100, date.getMonth() + 1, date.getDate()]
    .map((number) => String(number).padStart(2, '0'))
    .join('');
}

function generateHumanSlug(): string {
  return `${getRandomElement(ADJECTIVES)}-${getRandomElement(NOUNS)}`;
}

function getRandomElement(words: readonly string[]): string {
  return words[randomInt(words.length)] ?? '';
}
