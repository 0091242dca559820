import { SquarePen } from 'lucide-react';
import { useState } from 'react';
import { Button } from '../kit/buttons/button.tsx';
import type { ListedSession } from '../session-list/listed-sessions.ts';
import { SessionList } from '../session-list/SessionList.tsx';
import { useActiveWorkspace, useAppShellContext } from '../shell-context/AppShellContext.tsx';

interface SessionSidebarProps {
  sessions: ListedSession[];
  activeSessionId: string | undefined;
  onNavigateToSession: (sessionId: string) => void;
  onStartChat: () => Promise<void>;
}

export function SessionSidebar({
  sessions,
  activeSessionId,
  onNavigateToSession,
  onStartChat,
}: SessionSidebarProps) {
  const workspace = useActiveWorkspace();
  const { pendingStructuredPrompts } = useAppShellContext();
  const [isStarting, setIsStarting] = useState(false);
  const [failure, setFailure] = useState('');

  const startChat = async () => {
    setIsStarting(true);
    setFailure('');
    try {
      await onStartChat();
    } catch (error) {
      console.error('Failed to create a session:', error);
      setFailure(error instanceof Error ? error.message : String(error));
    } finally {
      setIsStarting(false);
    }
  };

  return (
    <aside className="flex w-[clamp(13.5rem,22vw,17.5rem)] shrink-0 flex-col">
      <h1 className="truncate px-4 pt-4 pb-3 font-semibold" title={workspace?.rootPath}>
        {workspace?.name}
      </h1>
      <div className="px-2 pb-2">
        <Button
          variant="outline"
          className="w-full justify-start px-2.5"
          disabled={isStarting}
          onClick={startChat}
        >
          <SquarePen aria-hidden />
          New Chat
        </Button>
        {failure && (
          <p role="alert" className="px-2 pt-2 wrap-anywhere text-destructive">
            No new chat: {failure}
          </p>
        )}
      </div>
      <SessionList
        items={sessions}
        activeSessionId={activeSessionId}
        waitingSessions={pendingStructuredPrompts}
        onNavigateToSession={onNavigateToSession}
      />
    </aside>
  );
}
