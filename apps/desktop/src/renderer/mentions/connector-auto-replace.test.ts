import { expect, test } from 'vitest';
import type { LoadedSource, SourceConnectionStatus } from '#contract';
import { replaceConnectorNames } from './connector-auto-replace.ts';

const source = (name: string, slug: string, connectionStatus?: SourceConnectionStatus) =>
  ({ config: { name, slug, connectionStatus } }) as LoadedSource;

const sources = [
  source('Google', 'google', 'connected'),
  source('Gmail', 'old-gmail', 'connected'),
  source('gmail', 'gmail', 'connected'),
  source('Google Sheets', 'google-sheets', 'connected'),
  source('S(3', 's3', 'connected'),
  source('', 'nameless', 'connected'),
  source('Linear', 'linear', 'needs_auth'),
  source('Notion', 'notion'),
];

test.each([
  ['Use Gmail and GOOGLE sheets.', 'Use [source:gmail] and [source:google-sheets].'],
  ['gmail, (Google) "Gmail"!', '[source:gmail], ([source:google]) "[source:gmail]"!'],
  ['In S(3', 'In [source:s3]'],
  ['[source:gmail] and Gmail', '[source:gmail] and [source:gmail]'],
  ['`ls` Gmail', '`ls` [source:gmail]'],
  ['Gmailで', '[source:gmail]で'],
])('%j becomes %j', (text, replaced) => {
  expect(replaceConnectorNames(text, sources)).toBe(replaced);
});

test.each([
  'Linear, Notion, Googled',
  'Gmailů gmaile\u0301 Googleübersicht égmail',
  'anna@gmail.com anna.gmail@a.test gmail@a.test',
  'https://a.test/?app=gmail&to=Google#gmail',
  'https://google.com/google?q C:\\gmail\\a ./gmail ~/google/a gmail.com Gmail.Žlutý non-google google-like',
  '[file:/a/Google Sheets.csv] [SKILL:Gmail:google]',
  '`open gmail` `google',
  '```\ngmail `a`\n```',
])('%j stays', (text) => {
  expect(replaceConnectorNames(text, sources)).toBe(text);
  expect(replaceConnectorNames(text, [])).toBe(text);
});
