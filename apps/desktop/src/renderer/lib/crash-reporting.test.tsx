import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { CrashBoundary } from '../components/CrashFallback.tsx';
import { captureException, startCrashReporting } from './crash-reporting.ts';

function BrokenScreen(): never {
  throw new Error('This screen is broken');
}

test('the host hears of each error, also of those before the client was there', async () => {
  const reports: string[] = [];
  const windowBridge = { reportCrash: (envelope: string) => reports.push(envelope) };
  Object.defineProperty(window, 'windowBridge', { value: windowBridge, configurable: true });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});

  startCrashReporting();
  const screen = await render(
    <CrashBoundary>
      <BrokenScreen />
    </CrashBoundary>,
  );
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Something went wrong');
  await expect.element(screen.getByRole('button', { name: 'Reload' })).toBeVisible();
  console.warn('Only a warning');
  captureException(new Error('The agent has failed'), { tags: { errorSource: 'agent' } });
  await expect.poll(() => reports, { timeout: 10_000 }).toHaveLength(2);

  console.error('Failed to save:', 'no room');
  await expect.poll(() => reports, { timeout: 10_000 }).toHaveLength(3);
  expect(reports[0]).toContain('This screen is broken');
  expect(reports[1]).toMatch(/The agent has failed.*"errorSource":"agent"/s);
  expect(reports[2]).toContain('Failed to save: no room');
});
