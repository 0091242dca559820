import { expect, test } from 'vitest';
import { getProviderDisplayName, getProviderIcon, providerIcons } from './provider-icons.ts';

test.each([
  ['anthropic', 'https://openrouter.ai/api', 'anthropic', 'OpenRouter'],
  ['anthropic_compat', 'https://openrouter.ai/ollama', 'openrouter', 'OpenRouter'],
  ['anthropic_compat', 'http://OLLAMA.local', 'ollama', 'Ollama'],
  ['anthropic_compat', 'http://127.0.0.1:8080', 'anthropic', 'Anthropic'],
  ['other', 'https://api.anthropic.com', 'anthropic', 'other'],
  ['', 'https://api.v0.dev', 'vercel', 'Vercel'],
  ['', null, null, ''],
] as const)('a connection of type %j to %j has the logo %j and the name %j', (type, url, key, name) => {
  expect(getProviderIcon(type, url)).toBe(key && providerIcons[key]);
  expect(getProviderDisplayName(type, url)).toBe(name);
});
