import { useAtomValue, useStore } from 'jotai';
import { useEffect, useRef, useState } from 'react';
import { ChatPage } from '../chat/ChatPage.tsx';
import { toast } from '../kit/toasts/toast.ts';
import { ProblemStrip } from '../problems/ProblemStrip.tsx';
import { useProblems } from '../problems/useProblems.ts';
import { listedSessionsAtom } from '../session-list/listed-sessions.ts';
import { reportViewedSession } from '../sessions/session-calls.ts';
import { loadedSessionsAtom, sessionAtomFamily } from '../sessions/sessions.ts';
import { AppShellProvider, type AppShellContextType } from '../shell-context/AppShellContext.tsx';
import { SessionSidebar } from './SessionSidebar.tsx';

/** The window of a workspace: its sessions on the left, the open one beside them. */
export function AppShell({ contextValue }: { contextValue: AppShellContextType }) {
  const { activeWorkspaceId, onCreateSession } = contextValue;
  const store = useStore();
  const sessions = useAtomValue(listedSessionsAtom);
  const [activeSessionId, setActiveSessionId] = useState(sessions[0]?.id);
  const problems = useProblems(activeWorkspaceId);
  const textareaRef = useRef<HTMLTextAreaElement>(null);
  // `npm run bench` reads how long the start took.
  useEffect(() => void requestAnimationFrame(() => performance.mark('usable')), []);

  useEffect(() => {
    if (activeSessionId) void reportViewedSession(activeSessionId, activeWorkspaceId);
  }, [activeSessionId, activeWorkspaceId]);

  const startChat = async () => {
    // A chat in which nothing has been said yet is as new as another one.
    if (activeSessionId && isEmptyChat(activeSessionId)) {
      textareaRef.current?.focus();
      return;
    }
    try {
      const session = await onCreateSession(activeWorkspaceId);
      setActiveSessionId(session.id);
    } catch (error) {
      toast.error(error instanceof Error ? error.message : String(error));
    }
  };

  const isEmptyChat = (sessionId: string) =>
    store.get(loadedSessionsAtom).has(sessionId) &&
    store.get(sessionAtomFamily(sessionId))?.messages.length === 0;

  return (
    <AppShellProvider value={contextValue}>
      <div className="flex h-full flex-col bg-navigator text-foreground">
        <ProblemStrip problems={problems} />
        <div className="flex min-h-0 flex-1">
          <SessionSidebar
            sessions={sessions}
            activeSessionId={activeSessionId}
            onNavigateToSession={setActiveSessionId}
            onStartChat={startChat}
          />
          <main className="my-1.5 mr-1.5 flex min-w-0 flex-1 flex-col overflow-hidden rounded-xl bg-background shadow-minimal">
            {activeSessionId && (
              <ChatPage key={activeSessionId} sessionId={activeSessionId} textareaRef={textareaRef} />
            )}
          </main>
        </div>
      </div>
    </AppShellProvider>
  );
}
