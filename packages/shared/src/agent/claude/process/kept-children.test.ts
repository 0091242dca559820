import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { forgetChild, keepChild } from './kept-children.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const startChild = (isBusy = false) => ({ isBusy, letGo: vi.fn<() => void>() });

test('an agent that nobody has used for ten minutes ends, and one whose command still runs ends after that', () => {
  const [idle, used, busy, gone] = [startChild(), startChild(), startChild(true), startChild()];
  for (const child of [idle, used, busy]) keepChild(child);
  keepChild(gone);
  forgetChild(gone);
  vi.advanceTimersByTime(9 * 60_000);
  keepChild(used);
  vi.advanceTimersByTime(2 * 60_000);
  expect([idle, used, busy, gone].map(({ letGo }) => letGo.mock.calls.length)).toEqual([1, 0, 0, 0]);

  busy.isBusy = false;
  vi.advanceTimersByTime(10 * 60_000);
  expect([idle, used, busy, gone].map(({ letGo }) => letGo.mock.calls.length)).toEqual([1, 1, 1, 0]);
});
