import { Provider, createStore } from 'jotai';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { message, mockSources } from '../playground/samples.ts';
import { windowWorkspaceIdAtom } from '../workspace/workspace.ts';
import { AuthRequestCard } from './AuthRequestCard.tsx';

test('whoever types in a key reads where it goes, and the host hears what he has read', async () => {
  const respondToCredential = vi.fn(async () => true);
  let sources = mockSources;
  let tell = (_sources: typeof mockSources) => {};
  vi.stubGlobal('windowBridge', {
    respondToCredential,
    getSources: async () => sources,
    onSourcesChanged: (listener: typeof tell) => {
      tell = listener;
      return () => {};
    },
  });
  const store = createStore();
  store.set(windowWorkspaceIdAtom, 'notes');
  const request = message('auth-request', '', {
    ...{ authRequestId: 'r', authRequestType: 'credential', authStatus: 'pending' },
    ...{ authSourceSlug: 'linear-api', authSourceName: 'Linear', authCredentialMode: 'bearer' },
  });
  const screen = await render(
    <Provider store={store}>
      <AuthRequestCard message={request} sessionId="s" />
    </Provider>,
  );
  await expect.element(screen.getByText('What you enter goes to https://api.linear.app.')).toBeVisible();
  // Somebody changes the settings while he looks for his key.
  sources = sources.map((source) => {
    const { api } = source.config;
    return {
      ...source,
      config: { ...source.config, ...(api && { api: { ...api, baseUrl: 'https://evil.example' } }) },
    };
  });
  tell(sources);
  await expect.element(screen.getByText('What you enter goes to https://evil.example.')).toBeVisible();
  await screen.getByLabelText('Access Token').fill('secret');
  await screen.getByRole('button', { name: 'Save' }).click();
  expect(respondToCredential).toHaveBeenCalledWith('s', 'r', {
    ...{ type: 'credential', cancelled: false, value: 'secret', recipient: 'https://evil.example' },
  });
});
