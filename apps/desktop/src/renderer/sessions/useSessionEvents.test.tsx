import { createStore, Provider } from 'jotai';
import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import type { Session, SessionEvent, WindowBridgeApi } from '#contract';
import {
  ensureSessionMessagesLoadedAtom,
  initializeSessionsAtom,
  sessionAtomFamily,
  sessionIdsAtom,
  sessionMetaMapAtom,
} from './sessions.ts';
import { useSessionEvents } from './useSessionEvents.ts';

const session = (id: string, texts: string[] = [], eventNumber = 0): Session => ({
  ...{ id, workspaceId: 'w', workspaceName: 'W', lastMessageAt: 0, isProcessing: false, queuedMessages: [] },
  messages: texts.map((content, index) => ({ id: content, role: 'user', content, timestamp: index })),
  eventNumber,
});

/** A window that shows two sessions, and the host's way to tell it something. */
async function openWindow() {
  let tell: (event: SessionEvent) => void = () => {};
  const getSessionMessages = vi.fn<WindowBridgeApi['getSessionMessages']>();
  const bridge: Partial<WindowBridgeApi> = {
    getSessionMessages,
    onSessionEvent(callback) {
      tell = callback;
      return () => {};
    },
  };
  vi.stubGlobal('windowBridge', bridge);
  const store = createStore();
  const wrapper = ({ children }: { children: ReactNode }) => <Provider store={store}>{children}</Provider>;
  const prompts = { enqueueStructuredPrompt: vi.fn(), clearTerminalStructuredPrompts: vi.fn() };
  await renderHook(() => useSessionEvents(prompts), { wrapper });
  store.set(initializeSessionsAtom, [session('a'), session('b')]);
  const texts = () => store.get(sessionAtomFamily('a'))?.messages.map(({ content }) => content);
  return { store, getSessionMessages, tell: (event: SessionEvent) => tell(event), texts };
}

test('what is still told of a removed session does not bring it back', async () => {
  const { store, tell } = await openWindow();
  tell({ type: 'session_deleted', sessionId: 'a', eventNumber: 1 });
  tell({ type: 'text_delta', sessionId: 'a', delta: 'Late', eventNumber: 2 });
  tell({ type: 'complete', sessionId: 'a', eventNumber: 3 });
  expect([...store.get(sessionMetaMapAtom).keys()]).toEqual(['b']);
  expect(store.get(sessionIdsAtom)).toEqual(['b']);
});

test('a session that loads while it is written has every word once, also when another program joins in', async () => {
  const { store, getSessionMessages, tell, texts } = await openWindow();
  const delta = (eventNumber: number, text: string) =>
    tell({ type: 'text_delta', sessionId: 'a', delta: text, eventNumber });
  getSessionMessages.mockImplementationOnce(async () => {
    const snapshot = session('a', ['Go'], 1);
    delta(2, 'One');
    return snapshot;
  });
  delta(1, 'Known');
  await store.set(ensureSessionMessagesLoadedAtom, 'a');
  delta(3, ' two');
  expect(texts()).toEqual(['Go', 'One two']);

  getSessionMessages.mockResolvedValueOnce(session('a', ['Go', 'Theirs', 'One two'], 4));
  tell({ type: 'messages_joined', sessionId: 'a', eventNumber: 4 });
  await expect.poll(texts).toEqual(['Go', 'Theirs', 'One two']);
});
