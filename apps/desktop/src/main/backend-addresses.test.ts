import { afterEach, expect, test, vi } from 'vitest';

afterEach(() => vi.unstubAllEnvs());

test.each([
  [{}, ['', '']],
  [
    { ZENTROVE_DEVELOPMENT_SERVER: 'http://localhost:5173' },
    ['http://localhost:3000', 'http://localhost:3001'],
  ],
  [
    {
      ZENTROVE_DEVELOPMENT_SERVER: 'http://localhost:5173',
      BACKEND_URL: 'https://api.example/',
      PROXY_URL: '',
    },
    ['https://api.example/', ''],
  ],
])('with %j the services are at %j', async (environment, addresses) => {
  vi.resetModules();
  for (const name of ['BACKEND_URL', 'PROXY_URL', 'ZENTROVE_DEVELOPMENT_SERVER']) vi.stubEnv(name, undefined);
  for (const [name, value] of Object.entries(environment)) vi.stubEnv(name, value);
  const { BACKEND_URL, PROXY_URL } = await import('./backend-addresses.ts');
  expect([BACKEND_URL, PROXY_URL]).toEqual(addresses);
});
