import { expect, test } from 'vitest';
import type { LoadedSource } from './source.ts';
import { deriveSourcesListSections } from './sources-list-derivation.ts';

const source = (slug: string, templateSlug: string, connectionStatus: string, type = 'mcp', error = '') =>
  ({ config: { slug, templateSlug, connectionStatus, connectionError: error, type } }) as LoadedSource;
const templates = [
  { templateSlug: 'telegram', type: 'mcp' as const },
  { templateSlug: 'attio', type: 'api' as const },
  { templateSlug: 'imessage', type: 'local' as const },
];
const telegram = source('telegram', 'telegram', 'connected');
const attio = source('attio-main', 'attio', 'failed', 'api');

test.each<[what: string, LoadedSource[], type: 'mcp' | 'api' | null, connected: string, available: string]>([
  ['what works or has worked', [telegram, attio], null, 'telegram attio-main', 'imessage'],
  ['a kind, beside what is connected of others', [telegram, attio], 'mcp', 'telegram', ''],
  [
    'a new workspace',
    [
      source('telegram', 'telegram', 'needs_auth'),
      source('attio', 'attio', 'needs_auth', 'api'),
      source('imessage', 'imessage', 'connected', 'local'),
    ],
    null,
    'imessage',
    'telegram attio',
  ],
  [
    'a lapsed sign-in',
    [source('telegram', 'telegram', 'needs_auth', 'mcp', 'Token expired')],
    null,
    'telegram',
    'attio imessage',
  ],
  ['what the user has made', [source('mine', '', 'needs_auth')], null, 'mine', 'telegram attio imessage'],
])('%s', (_what, sources, sourceType, connected, available) => {
  const sections = deriveSourcesListSections(sources, templates, sourceType && { sourceType });
  expect(sections.connectedSources.map(({ config }) => config.slug).join(' ')).toBe(connected);
  expect(sections.availableTemplates.map(({ templateSlug }) => templateSlug).join(' ')).toBe(available);
});
