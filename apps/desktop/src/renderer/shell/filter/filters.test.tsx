import { beforeEach, expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import type { SessionFilter } from '#contract/navigation-state';
import { setMode, toggleMode } from './filter-modes.ts';
import { getListTitle } from './list-title.ts';
import { useNarrowing } from './useNarrowing.ts';

beforeEach(() => localStorage.clear());

test.each<[SessionFilter, string]>([
  [{ kind: 'allSessions' }, 'Active'],
  [{ kind: 'archived' }, 'Archived'],
  [{ kind: 'state', stateId: 'done' }, 'Finished'],
  [{ kind: 'state', stateId: 'gone' }, 'All Sessions'],
  [{ kind: 'label', labelId: 'follow-up' }, 'Follow Up'],
  [{ kind: 'label', labelId: '__all__' }, 'Labels'],
  [{ kind: 'view', viewId: 'new' }, 'New'],
  [{ kind: 'view', viewId: 'gone' }, 'Views'],
])('a list with the filter %o is called "%s"', (filter, title) => {
  const views = [{ id: 'new', name: 'New' }];
  expect(getListTitle(filter, { statuses: [{ id: 'done', label: 'Finished' }], labels: [], views })).toBe(
    title,
  );
});

test('each list keeps by what it is narrowed, also from older versions', async () => {
  localStorage.setItem('zentrove-list-filter', '["todo"]');
  localStorage.setItem(
    'zentrove-view-filters',
    '{"flagged":{"statuses":["done"],"labels":{"bug":"exclude","x":1}}}',
  );
  const open = (listKey: string) => renderHook(() => useNarrowing('notes', listKey));
  const flagged = await open('flagged');
  expect([...flagged.result.current.statusFilter]).toEqual([['done', 'include']]);
  expect([...flagged.result.current.labelFilter]).toEqual([['bug', 'exclude']]);
  const all = await open('allSessions');
  expect([...all.result.current.statusFilter]).toEqual([['todo', 'include']]);

  await all.act(() => {
    all.result.current.changeStatusFilter(toggleMode('todo'));
    all.result.current.changeLabelFilter(setMode('bug', 'exclude'));
  });
  const again = await open('allSessions');
  expect(again.result.current.statusFilter.size).toBe(0);
  expect([...again.result.current.labelFilter]).toEqual([['bug', 'exclude']]);
});
