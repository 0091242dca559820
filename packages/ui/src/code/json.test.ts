import { expect, test } from 'vitest';
import { withoutLastCommas } from './json.ts';

test('a text without an end does not block the window', () => {
  const cut = `{ "rows": [{ "note": "${String.raw`\"`.repeat(100_000)}`;
  expect(withoutLastCommas(cut)).toBe(cut);
}, 5000);
