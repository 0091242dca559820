import { useCallback } from 'react';
import type { SessionFilter } from '#contract/navigation-state';
import { buildRouteFromNavigationState } from '#contract/route-parser';
import { routes } from '#contract/routes';
import { openInNewWindow } from '../links/link-calls.ts';
import { useNavigation } from '../navigation/NavigationContext.tsx';
import { useListedSessions } from '../session-list/listed-sessions.ts';
import { SessionList, type SessionListProps } from '../session-list/SessionList.tsx';
import { useAppShellContext } from '../shell-context/AppShellContext.tsx';
import { useViews } from '../views/useViews.ts';
import { useSearch } from './SearchContext.tsx';

interface ListedSessionsProps {
  filter: SessionFilter;
  focusComposer: () => void;
}

/** The list of sessions, with what the window knows of them. */
export function ListedSessions(props: ListedSessionsProps) {
  // Only the rule of a view needs the compiler of expressions, which is large.
  return props.filter.kind === 'view' ? <SessionsOfView {...props} /> : <Sessions {...props} />;
}

function SessionsOfView(props: ListedSessionsProps) {
  const { evaluateSession, isLoading } = useViews(useAppShellContext().activeWorkspaceId);
  return <Sessions {...props} evaluateViews={evaluateSession} isLoading={isLoading} />;
}

/** Apart, since the sessions change often while agents answer. */
function Sessions({
  filter,
  focusComposer,
  ...view
}: ListedSessionsProps & Pick<SessionListProps, 'evaluateViews' | 'isLoading'>) {
  const context = useAppShellContext();
  const search = useSearch();
  const { navigate } = useNavigation();
  const { onOpenSidebarForSession } = context;
  const open = useCallback(
    (sessionId: string) => {
      const details = { type: 'session', sessionId } as const;
      void navigate(buildRouteFromNavigationState({ navigator: 'sessions', filter, details }));
      // A chat that opens takes the focus. One that is open already has to be given it.
      focusComposer();
    },
    [navigate, filter, focusComposer],
  );
  return (
    <SessionList
      items={useListedSessions(filter)}
      currentFilterOverride={filter}
      workspaceId={context.activeWorkspaceId}
      labels={context.labels}
      {...view}
      waitingSessions={context.pendingStructuredPrompts}
      searchActive={search.query !== undefined}
      searchQuery={search.query}
      onSearchChange={search.change}
      onSearchClose={search.close}
      onNavigateToSession={open}
      onFocusChatInput={focusComposer}
      onArchive={context.onArchiveSession}
      onUnarchive={context.onUnarchiveSession}
      onMarkUnread={context.onMarkSessionUnread}
      onRename={context.onRenameSession}
      onDelete={context.onDeleteSession}
      onOpenInNewWindow={({ id }) => void openInNewWindow(routes.view.allSessions(id), 'SessionList')}
      onOpenSidebarForSession={onOpenSidebarForSession && (({ id }) => onOpenSidebarForSession(id))}
    />
  );
}
