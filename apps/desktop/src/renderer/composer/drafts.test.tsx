import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createDrafts } from './drafts.ts';

const setDraft = vi.fn(async (_sessionId: string, _text: string) => {});
const getAllDrafts = vi.fn(async (): Promise<Record<string, string>> => ({ a: 'stored' }));

beforeEach(() => {
  vi.stubGlobal('windowBridge', { setDraft, getAllDrafts });
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

test('what is typed is kept when it begins and once typing pauses, for each session alone', () => {
  const drafts = createDrafts();
  drafts.change('a', 'H');
  drafts.change('b', 'O');
  const begun = [
    ['a', 'H'],
    ['b', 'O'],
  ];
  expect(setDraft.mock.calls).toEqual(begun);
  drafts.change('a', 'Hel');
  vi.advanceTimersByTime(400);
  drafts.change('a', 'Hello');
  drafts.change('b', 'Other');
  vi.advanceTimersByTime(499);
  expect(setDraft.mock.calls).toEqual(begun);
  vi.advanceTimersByTime(1);
  expect(setDraft.mock.calls).toEqual([...begun, ['a', 'Hello'], ['b', 'Other']]);
});

test('a page that goes keeps what was just typed, and a message that was sent leaves nothing', () => {
  const drafts = createDrafts();
  drafts.change('a', 'H');
  drafts.change('a', 'Hello');
  drafts.change('b', 'Sent');
  drafts.change('b', '');
  expect(setDraft.mock.calls.at(-1)).toEqual(['b', '']);
  setDraft.mockClear();
  drafts.saveAll();
  expect(setDraft.mock.calls).toEqual([['a', 'Hello']]);
  vi.runAllTimers();
  expect(setDraft).toHaveBeenCalledTimes(1);
});

test('a window starts with the stored drafts, or without any when they cannot be had', async () => {
  const drafts = createDrafts();
  await drafts.load();
  expect([drafts.get('a'), drafts.get('b')]).toEqual(['stored', '']);

  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  getAllDrafts.mockRejectedValueOnce(new Error('Gone'));
  await drafts.load();
  expect(drafts.get('a')).toBe('stored');
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});
