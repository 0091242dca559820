import { Search } from 'lucide-react';
import type { SessionFilter } from '#contract/navigation-state';
import { useActionLabel } from '../actions/index.ts';
import { HeaderIconButton } from '../kit/buttons/HeaderIconButton.tsx';
import { useAppShellContext } from '../shell-context/AppShellContext.tsx';
import { useViews } from '../views/useViews.ts';
import { FilterButton } from './filter/FilterButton.tsx';
import { getListTitle } from './filter/list-title.ts';
import { useSearch } from './SearchContext.tsx';

/** Says which sessions are listed, and finds others. */
export function SessionsHeader({ filter }: { filter: SessionFilter }) {
  const { query, open, close } = useSearch();
  const { hotkey } = useActionLabel('app.search');
  return (
    <div className="flex h-9 items-center gap-0.5 pr-2 pl-4">
      <h2 className="flex min-w-0 flex-1 items-baseline gap-2">
        <span className="font-semibold">Sessions</span>
        <span className="truncate text-xs text-muted-foreground">
          {filter.kind === 'view' ? (
            <ViewTitle filter={filter} />
          ) : (
            filter.kind !== 'allSessions' && <ListTitle filter={filter} />
          )}
        </span>
      </h2>
      <HeaderIconButton
        icon={<Search aria-hidden className="size-4" />}
        aria-label="Search sessions"
        aria-pressed={query !== undefined}
        className="aria-pressed:bg-foreground/5 aria-pressed:text-foreground"
        tooltip={hotkey ? `Search  ${hotkey}` : 'Search'}
        onClick={query === undefined ? open : close}
      />
      <FilterButton filter={filter} />
    </div>
  );
}

function ListTitle({ filter }: { filter: SessionFilter }) {
  const { sessionStatuses = [], labels = [] } = useAppShellContext();
  return getListTitle(filter, { statuses: sessionStatuses, labels, views: [] });
}

/** Apart, since the other lists need no views. */
function ViewTitle({ filter }: { filter: SessionFilter }) {
  const { viewConfigs } = useViews(useAppShellContext().activeWorkspaceId);
  return getListTitle(filter, { statuses: [], labels: [], views: viewConfigs });
}
