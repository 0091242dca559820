import { expect, test } from 'vitest';
import { createInitialTitle } from './session-title.ts';

test.each([
  ['Plan the\n  trip', 'Plan the trip'],
  ['x'.repeat(50), 'x'.repeat(50)],
  ['x'.repeat(51), `${'x'.repeat(50)}…`],
  [`${'x'.repeat(49)}🌍`, `${'x'.repeat(49)}…`],
  ['<edit_request>\nold\n</edit_request>Make it <b>bold</b>', 'Make it bold'],
  [
    '[skill:my notes.x:sum-up] [source:mail] [file:/a b.md] [folder:/c] See [1] and [this](url)',
    'See [1] and [this](url)',
  ],
])('%j is called %j', (message, title) => {
  expect(createInitialTitle(message)).toBe(title);
});
