import { afterEach, expect, test, vi } from 'vitest';
import { cleanEnv, expandEnvVars } from './environment.ts';

afterEach(() => vi.unstubAllEnvs());

test.each([
  ['Label $ZENTROVE_LABEL added', 'Label urgent added'],
  ['${ZENTROVE_LABEL}s', 'urgents'],
  ['$ZENTROVE_LABELs', ''],
  ['$zentrove_label${MISSING}$constructor', ''],
  ['$5, cost: $ 5, ${OPEN', '$5, cost: $ 5, ${OPEN'],
  ['${PRICE}_LABEL', '$ZENTROVE_LABEL'],
])('%s', (text, expected) => {
  expect(expandEnvVars(text, { ZENTROVE_LABEL: 'urgent', PRICE: '$ZENTROVE' })).toBe(expected);
});

test('the secrets of the app stay out of prompts', () => {
  const secrets = [
    'ANTHROPIC_API_KEY',
    'CLAUDE_CODE_OAUTH_TOKEN',
    'ZENTROVE_DICTATION_GATEWAY_TOKEN',
    'VORLA_DICTATION_GATEWAY_TOKEN',
    'GOOGLE_OAUTH_CLIENT_SECRET',
    'SLACK_OAUTH_CLIENT_SECRET',
    'SHOPIFY_OAUTH_CLIENT_SECRET',
  ];
  for (const name of secrets) vi.stubEnv(name, 'secret');
  vi.stubEnv('GOOGLE_OAUTH_CLIENT_ID', 'public');
  const variables = cleanEnv();
  expect(Object.values(variables)).not.toContain('secret');
  expect(variables).toMatchObject({ GOOGLE_OAUTH_CLIENT_ID: 'public', PATH: process.env.PATH });
  variables.PATH = '';
  expect(process.env.PATH).not.toBe('');
});
