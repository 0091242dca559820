import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { ActionRegistryProvider } from '../../actions/index.ts';
import { ModalProvider, useModalRegistry } from '../../kit/dialogs/ModalContext.tsx';
import { mockBridgeApi } from '../../playground/mocks.ts';
import { splitKeyCaps } from './key-caps.ts';
import { KeyboardShortcutsDialog } from './KeyboardShortcutsDialog.tsx';

test.each([
  [true, '⌘⇧G', ['⌘', '⇧', 'G']],
  [true, '⌘,', ['⌘', ',']],
  [true, 'Esc', ['Esc']],
  [false, 'Ctrl+Shift+G', ['Ctrl', 'Shift', 'G']],
  [false, 'Tab', ['Tab']],
])('on a Mac: %s, "%s" is %j', (isMac, hotkey, keys) => {
  expect(splitKeyCaps(hotkey, isMac)).toEqual(keys);
});

test('the dialog names the keys as they are set, and closes before the window does', async () => {
  vi.stubGlobal('windowBridge', { ...mockBridgeApi, getSendMessageKey: async () => 'cmd-enter' });
  const onOpenChange = vi.fn();
  let closeTopModal: (() => boolean) | undefined;
  function Window() {
    ({ closeTopModal } = useModalRegistry());
    return <KeyboardShortcutsDialog open onOpenChange={onOpenChange} />;
  }
  await render(
    <ActionRegistryProvider>
      <ModalProvider>
        <Window />
      </ModalProvider>
    </ActionRegistryProvider>,
  );
  const row = (text: string) =>
    page
      .getByRole('listitem')
      .filter({ hasText: text })
      .elements()
      .map((element) => element.textContent);
  await expect.poll(() => row('Send message')).toEqual(['Send messageCtrlEnter']);
  expect(row('Go Back')).toEqual(['Go BackCtrl[', 'Go BackCtrl←']);
  expect(row('Focus Sidebar')).toEqual([]);
  expect(closeTopModal?.()).toBe(true);
  expect(onOpenChange).toHaveBeenCalledExactlyOnceWith(false);
});
