import { expect, test, vi } from 'vitest';
import type { WindowBridgeApi } from '#contract';

test('the page gets a member for each thing that it may do, and nothing of the transport', async () => {
  const listeners = new Set<(...values: unknown[]) => void>();
  const transport = {
    request: vi.fn(async (channel: string): Promise<unknown> => {
      return channel === 'onboarding:getAuthState' ? { authState: 'state', setupNeeds: 'needs' } : channel;
    }),
    send: vi.fn(),
    subscribe: (_channel: string, listener: (...values: unknown[]) => void) => {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
  vi.stubGlobal('shellTransport', transport);
  await import('./index.ts');
  const { windowBridge } = globalThis as unknown as { windowBridge: WindowBridgeApi };

  expect(Object.values(windowBridge).map((member) => typeof member)).toEqual(Array(206).fill('function'));
  expect(Object.isFrozen(windowBridge)).toBe(true);

  await windowBridge.getSkills('w1');
  expect(transport.request).toHaveBeenLastCalledWith('skills:get', 'w1');
  expect(await Promise.all([windowBridge.getAuthState(), windowBridge.getSetupNeeds()])).toEqual([
    'state',
    'needs',
  ]);
  windowBridge.debugLog('a', 1);
  expect(transport.send).toHaveBeenCalledWith('debug:log', 'a', 1);

  const callback = vi.fn();
  const [stopFirst] = [windowBridge.onMenuNewChat(callback), windowBridge.onMenuNewChat(callback)];
  stopFirst();
  stopFirst();
  for (const listener of listeners) listener();
  expect(callback.mock.calls).toEqual([[]]);
});
