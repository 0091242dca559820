import { createStore, Provider } from 'jotai';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import type { DeepLinkNavigation, WindowBridgeApi } from '#contract';
import { ModalProvider } from '../kit/dialogs/ModalContext.tsx';
import { IncomingLinks } from './IncomingLinks.tsx';
import { NavigationProvider, useNavigationState } from './NavigationContext.tsx';

function Place() {
  return <p>{useNavigationState().navigator}</p>;
}

test('a link is followed at once, and one that a stranger may have made only when the user agrees', async () => {
  let tell: (link: DeepLinkNavigation) => void = () => {};
  const deleteSource = vi.fn<WindowBridgeApi['deleteSource']>(async () => {});
  const bridge: Partial<WindowBridgeApi> = {
    deleteSource,
    onDeepLinkNavigate(callback) {
      tell = callback;
      return () => {};
    },
  };
  vi.stubGlobal('windowBridge', bridge);
  const screen = await render(
    <Provider store={createStore()}>
      <ModalProvider>
        <NavigationProvider workspaceId="w" onCreateSession={vi.fn()}>
          <Place />
          <IncomingLinks />
        </NavigationProvider>
      </ModalProvider>
    </Provider>,
  );
  tell({ view: 'sources' });
  await expect.element(screen.getByText('sources')).toBeVisible();
  tell({ action: 'delete-source', actionParams: { id: 'own' } });
  await expect.poll(() => deleteSource.mock.calls).toEqual([['w', 'own']]);

  tell({ action: 'delete-source', actionParams: { id: 'mail' }, needsConsent: true });
  tell({ action: 'delete-source', actionParams: { id: 'crm\u202E' }, needsConsent: true });
  const dialog = screen.getByRole('dialog', { name: 'Delete a connected app?' });
  await expect.element(dialog).toHaveTextContent('mail');
  const cancel = screen.getByRole('button', { name: 'Cancel' });
  await expect.element(cancel).toHaveFocus();
  await cancel.click();
  await expect.element(dialog).toHaveTextContent(/crm.*202e/i);
  await screen.getByRole('button', { name: 'Allow' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.poll(() => deleteSource.mock.calls.at(-1)).toEqual(['w', 'crm\u202E']);
  expect(deleteSource).toHaveBeenCalledTimes(2);
});
