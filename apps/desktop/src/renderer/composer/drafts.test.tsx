import { createStore, Provider } from 'jotai';
import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render, renderHook } from 'vitest-browser-react';
import type { DraftChange, FileAttachment } from '#contract';
import { mockBridgeApi } from '../playground/mocks.ts';
import { windowWorkspaceIdAtom } from '../workspace/workspace.ts';
import { createDrafts } from './drafts.ts';
import { FreeFormInput } from './FreeFormInput.tsx';
import { useDraftAttachments } from './useDrafts.ts';

const setDraft = vi.fn(async (_sessionId: string, _text: string) => {});
const getAllDrafts = vi.fn(async (): Promise<Record<string, string>> => ({ a: 'stored' }));

beforeEach(() => {
  vi.stubGlobal('windowBridge', { ...mockBridgeApi, setDraft, getAllDrafts });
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

test('whoever types without a pause has no more than two seconds unsaved', () => {
  const drafts = createDrafts();
  let savedLetters = 0;
  setDraft.mockImplementation(async (_id, text) => void (savedLetters = text.length));
  for (let text = 'a'; text.length <= 100; text += 'a') {
    drafts.change('a', text);
    expect(text.length - savedLetters).toBeLessThan(20);
    vi.advanceTimersByTime(100);
  }
  expect(setDraft.mock.calls.length).toBeLessThan(10);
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

test('a message whose files are still being stored stays a draft until the host has it', () => {
  const drafts = createDrafts();
  drafts.change('a', 'Look at this');
  const release = drafts.keepText('a', 'Look at this');
  drafts.change('a', '');
  drafts.change('a', 'And');
  expect(setDraft.mock.calls.slice(1)).toEqual([
    ['a', 'Look at this'],
    ['a', 'Look at this\n\nAnd'],
  ]);
  release();
  release();
  expect(setDraft.mock.calls.slice(3)).toEqual([['a', 'And']]);
});

test('drafts that cannot be read are asked for again, and what is typed meanwhile joins them', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  getAllDrafts.mockRejectedValueOnce(new Error('Busy'));
  const drafts = createDrafts();
  (await drafts.load())();
  drafts.change('a', 'typed');
  drafts.change('b', 'new');
  await drafts.saveAll();
  expect(setDraft).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(2000);
  expect(setDraft.mock.calls).toEqual([
    ['a', 'stored\n\ntyped'],
    ['b', 'new'],
  ]);
  expect(drafts.get('a')).toBe('stored\n\ntyped');
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});

test('the composer shows what another window types, unless it has something newer, and a message that came back', async () => {
  const drafts = createDrafts();
  const screen = await render(
    <FreeFormInput
      sessionId="a"
      currentModel=""
      onModelChange={() => {}}
      onInputChange={(text) => drafts.change('a', text)}
      onSubmit={() => {}}
    />,
  );
  const composer = screen.getByRole('textbox').element() as HTMLElement;
  const shown = (change: DraftChange) => {
    flushSync(() => drafts.receive(change));
    return [composer.innerText, drafts.get('a')];
  };
  expect(shown({ sessionId: 'a', text: 'From there' })).toEqual(['From there', 'From there']);
  expect(shown({ sessionId: 'b', text: 'Another chat' })).toEqual(['From there', 'From there']);
  expect(setDraft).not.toHaveBeenCalled();

  drafts.change('a', 'From there and here');
  expect(shown({ sessionId: 'a', text: 'From th' })[1]).toBe('From there and here');
  expect(shown({ sessionId: 'a', text: 'Sent', isReturned: true })).toEqual([
    'Sent\n\nFrom there and here',
    'Sent\n\nFrom there and here',
  ]);
  await drafts.saveAll();
  expect(setDraft.mock.calls).toEqual([['a', 'Sent\n\nFrom there and here']]);
});

test('attached files wait until the window comes back to their workspace', async () => {
  const store = createStore();
  const wrapper = ({ children }: { children: ReactNode }) => <Provider store={store}>{children}</Provider>;
  const { result } = await renderHook(useDraftAttachments, { wrapper });
  const filesIn = (workspaceId: string) => {
    store.set(windowWorkspaceIdAtom, workspaceId);
    result.current.forgetUnfinished();
    return result.current.get('a');
  };
  const files = [{ name: 'plan.pdf' } as FileAttachment];
  expect(filesIn('notes')).toEqual([]);
  result.current.change('a', files);
  expect(['copy of notes', 'notes'].map(filesIn)).toEqual([[], files]);
});
