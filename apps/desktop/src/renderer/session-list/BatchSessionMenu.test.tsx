import { createStore, Provider } from 'jotai';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { DropdownMenu, DropdownMenuTrigger } from '../kit/menus/dropdown-menu.tsx';
import { StyledDropdownMenuContent } from '../kit/menus/styled-dropdown.tsx';
import { provideToasts } from '../kit/toasts/toast.ts';
import { setSelectionGroup } from '../selection/multi-select.ts';
import { sessionSelectionAtom } from '../selection/useSessionSelection.ts';
import { AppShellProvider, type AppShellContextType } from '../shell-context/AppShellContext.tsx';
import { windowWorkspaceIdAtom } from '../workspace/workspace.ts';
import { BatchSessionMenu } from './BatchSessionMenu.tsx';

const toasts: string[] = [];
const noteToast = (title: string) => void toasts.push(title);
provideToasts(Object.assign(noteToast, { error: noteToast, dismiss: () => {} }) as never);

test.each([
  { answer: 'no', deleted: [], said: [], left: 3 },
  {
    answer: 'yes',
    deleted: ['a', 'b', 'c'],
    said: ['2 sessions deleted', '1 session could not be deleted'],
    left: 1,
  },
  { answer: 'yes, elsewhere', deleted: [], said: ['3 sessions could not be deleted'], left: 3 },
])('several sessions are deleted after one question: $answer', async ({ answer, deleted, said, left }) => {
  toasts.length = 0;
  const store = createStore();
  store.set(windowWorkspaceIdAtom, 'notes');
  store.set(sessionSelectionAtom, setSelectionGroup(['a', 'b', 'c'], 'a'));
  const ask = vi.fn(async (_name: string) => {
    if (answer === 'yes, elsewhere') store.set(windowWorkspaceIdAtom, 'copy');
    return answer !== 'no';
  });
  vi.stubGlobal('windowBridge', { showDeleteSessionConfirmation: ask });
  const onDeleteSession = vi.fn(async (id: string, _isAgreed?: boolean) => {
    if (id === 'b') throw new Error('It is in use.');
    return true;
  });
  await render(
    <Provider store={store}>
      <AppShellProvider value={{ onDeleteSession } as Partial<AppShellContextType> as AppShellContextType}>
        <DropdownMenu>
          <DropdownMenuTrigger>Open</DropdownMenuTrigger>
          <StyledDropdownMenuContent>
            <BatchSessionMenu />
          </StyledDropdownMenuContent>
        </DropdownMenu>
      </AppShellProvider>
    </Provider>,
  );
  await page.getByRole('button', { name: 'Open' }).click();
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  await expect.poll(() => toasts).toEqual(said);
  expect(ask.mock.calls).toEqual([['3 sessions']]);
  expect(onDeleteSession.mock.calls).toEqual(deleted.map((id) => [id, true]));
  expect(store.get(sessionSelectionAtom).selectedIds.size).toBe(left);
});
