import { expect, test } from 'vitest';
import type { ContentBadge } from '#contract';
import { createInitialTitle } from './initial-title.ts';

test.each([
  ['Plan the\n  trip', 'Plan the trip'],
  ['x'.repeat(50), 'x'.repeat(50)],
  ['x'.repeat(51), `${'x'.repeat(50)}…`],
  [`${'x'.repeat(49)}🌍`, `${'x'.repeat(49)}…`],
  ['<edit_request>\nold\n</edit_request>Make it <b>bold</b>', 'Make it bold'],
  ['use [skill:commit] and [source:github] to fix', 'use and to fix'],
  ['[[skill:ws:x]] 你好[skill:a_b]🌍 []', '[] 你好🌍 []'],
  [
    '[skill:my notes.x:sum-up] [source:mail] [file:/a b.md] [folder:/c] See [1] and [this](url)',
    'See [1] and [this](url)',
  ],
])('%j is called %j', (message, title) => {
  expect(createInitialTitle(message)).toBe(title);
});

const editRequest = '<edit_request>\nAdd an app\n</edit_request>';

test.each<[string, [rawText: string, label: string][], string]>([
  ['[skill:ws:commit] fix the tests', [['[skill:ws:commit]', ' Commit ']], 'Commit fix the tests'],
  [
    'Ask[skill:sum-up]in[source:mail], [file:/a.md]',
    [
      ['[skill:sum-up]', 'Sum up'],
      ['[source:mail]', 'Mail $&'],
    ],
    'Ask Sum up in Mail $& ,',
  ],
  [`${editRequest}Google Drive`, [[editRequest, 'Add Connected App']], 'Add Connected App Google Drive'],
  [
    '[skill:commit] hello',
    [
      ['', 'Commit'],
      ['[skill:commit]', ' '],
      ['[skill:other]', 'Other'],
    ],
    'hello',
  ],
])('%j with the badges %j is called %j', (message, badges, title) => {
  const toBadge = ([rawText, label]: [string, string]): ContentBadge => ({
    type: 'skill',
    rawText,
    label,
    start: 0,
    end: 0,
  });
  expect(createInitialTitle(message, badges.map(toBadge))).toBe(title);
});
