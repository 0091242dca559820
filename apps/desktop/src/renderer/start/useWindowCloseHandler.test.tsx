import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { saveBeforeLeaving } from '../environment/unsaved-work.ts';
import { ModalProvider } from '../kit/dialogs/ModalContext.tsx';
import { useWindowCloseHandler } from './useWindowCloseHandler.ts';

test('a window closes when the host has what was typed and sent in it', async () => {
  const steps: string[] = [];
  let close: () => void = () => {};
  vi.stubGlobal('windowBridge', {
    onCloseRequested(callback: () => void) {
      close = callback;
      return () => {};
    },
    onSaveRequested: () => () => {},
    confirmCloseWindow: async () => void steps.push('closed'),
  });
  let arrive = () => {};
  const arrived = new Promise<void>((resolve) => (arrive = resolve));
  const endSaving = saveBeforeLeaving(() => void steps.push('typed'));
  const settleMessages = () => arrived.then(() => void steps.push('sent'));
  await renderHook(() => useWindowCloseHandler(settleMessages), { wrapper: ModalProvider });
  close();
  await expect.poll(() => steps).toEqual(['typed']);
  arrive();
  await expect.poll(() => steps).toEqual(['typed', 'sent', 'closed']);
  endSaving();
});
