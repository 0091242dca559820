import { expect, test, vi } from 'vitest';
import { bash, openSession } from '../testing/open-session.ts';

vi.setConfig({ testTimeout: 120_000 });

test.each([401, 400] as const)('variants %s', async (error) => {
  let id = '';
  {
    await using session = await openSession([bash('ls'), { error, message: 'x: y' }], { permissionMode: 'allow-all' });
    ({ id } = session);
    await session.send('Go');
  }
  await using session = await openSession(['Fine.', 'Fine'], {}, id);
  await session.send('Next');
  const text = JSON.stringify(session.api.turns.at(-1)?.asked.messages);
  console.log('FOUND', error, text.match(/.{120}nterrupted.{160}/g), session.transcript(), text.slice(-1500));
  expect(1).toBe(1);
});
