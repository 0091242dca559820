import { useAtom } from 'jotai';
import { useEffect } from 'react';
import type { SessionFilter } from '#contract/navigation-state';
import { useNavigationState } from '../../navigation/NavigationContext.tsx';
import { lastSessionsFilterAtom } from '../../workspace/workspace.ts';

/** Which sessions the list shows. While the window shows something else than chats, they stay the same. */
export function useShownFilter(): SessionFilter {
  const place = useNavigationState();
  const [lastFilter, setLastFilter] = useAtom(lastSessionsFilterAtom);
  const filter = place.navigator === 'sessions' ? place.filter : lastFilter;
  useEffect(() => setLastFilter(filter), [filter, setLastFilter]);
  return filter;
}
