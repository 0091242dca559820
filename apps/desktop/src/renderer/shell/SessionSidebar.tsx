import { useAtomValue } from 'jotai';
import { SquarePen } from 'lucide-react';
import { useActionLabel } from '../actions/index.ts';
import { FocusArea } from '../focus/FocusArea.tsx';
import { Button } from '../kit/buttons/button.tsx';
import { listedSessionsAtom } from '../session-list/listed-sessions.ts';
import { SessionList } from '../session-list/SessionList.tsx';
import { useAppShellContext } from '../shell-context/AppShellContext.tsx';
import { WorkspaceTitle } from './WorkspaceTitle.tsx';

interface SessionSidebarProps {
  activeSessionId: string | undefined;
  onNavigateToSession: (sessionId: string) => void;
  onStartChat: () => void;
}

export function SessionSidebar({ activeSessionId, onNavigateToSession, onStartChat }: SessionSidebarProps) {
  const { hotkey } = useActionLabel('app.newChat');
  return (
    <aside className="flex w-[clamp(13.5rem,22vw,17.5rem)] shrink-0 flex-col">
      <FocusArea zoneId="sidebar">
        <WorkspaceTitle />
        <div className="px-2 pb-2">
          <Button
            variant="outline"
            className="w-full justify-start px-2.5"
            title={hotkey ?? undefined}
            onClick={onStartChat}
          >
            <SquarePen aria-hidden />
            New Chat
          </Button>
        </div>
      </FocusArea>
      <FocusArea zoneId="session-list" className="flex min-h-0 flex-1 flex-col">
        <Sessions activeSessionId={activeSessionId} onNavigateToSession={onNavigateToSession} />
      </FocusArea>
    </aside>
  );
}

/** Apart, since the sessions change many times a second while agents answer. */
function Sessions(props: Omit<SessionSidebarProps, 'onStartChat'>) {
  const items = useAtomValue(listedSessionsAtom);
  const { pendingStructuredPrompts } = useAppShellContext();
  return <SessionList items={items} waitingSessions={pendingStructuredPrompts} {...props} />;
}
