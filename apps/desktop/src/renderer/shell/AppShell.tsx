import { useCallback, useEffect, useRef } from 'react';
import { ChatPage } from '../chat/ChatPage.tsx';
import { EscapeInterruptProvider } from '../composer/EscapeInterruptContext.tsx';
import { FocusArea } from '../focus/FocusArea.tsx';
import { Notice } from '../kit/display/Notice.tsx';
import { useNavigation } from '../navigation/NavigationContext.tsx';
import { ProblemStrip } from '../problems/ProblemStrip.tsx';
import { useProblems } from '../problems/useProblems.ts';
import {
  AppShellProvider,
  useAppShellContext,
  type AppShellContextType,
} from '../shell-context/AppShellContext.tsx';
import { EscapeHint } from './EscapeHint.tsx';
import { SessionSidebar } from './SessionSidebar.tsx';
import { ShellActions } from './ShellActions.tsx';
import { useNewChat } from './useNewChat.ts';

export function AppShell({ contextValue }: { contextValue: AppShellContextType }) {
  return (
    <AppShellProvider value={contextValue}>
      <EscapeInterruptProvider>
        <ShellContent workspaceId={contextValue.activeWorkspaceId} />
      </EscapeInterruptProvider>
    </AppShellProvider>
  );
}

/** The window of a workspace: its sessions on the left, the open one beside them. */
function ShellContent({ workspaceId }: { workspaceId: string }) {
  const { navigationState, navigate, navigateToSession } = useNavigation();
  const isSessions = navigationState.navigator === 'sessions';
  const sessionId = isSessions ? navigationState.details?.sessionId : undefined;
  const problems = useProblems(workspaceId);
  const textareaRef = useRef<HTMLTextAreaElement>(null);
  const focusComposer = () => textareaRef.current?.focus();
  const startChat = useNewChat(sessionId, focusComposer);
  const openChat = useCallback(
    (id: string) => {
      navigateToSession(id);
      // A chat that opens takes the focus. One that is open already has to be given it.
      textareaRef.current?.focus();
    },
    [navigateToSession],
  );
  // `npm run bench` reads how long the start took.
  useEffect(() => void requestAnimationFrame(() => performance.mark('usable')), []);

  const { onSetActiveViewingSession, onClearActiveViewingSession } = useAppShellContext();
  useEffect(() => {
    if (sessionId) onSetActiveViewingSession(sessionId);
    else onClearActiveViewingSession();
  }, [sessionId, onSetActiveViewingSession, onClearActiveViewingSession]);

  return (
    <div className="flex h-full flex-col bg-navigator text-foreground">
      <ShellActions openSessionId={sessionId} onStartChat={startChat} />
      <ProblemStrip problems={problems} />
      <div className="flex min-h-0 flex-1">
        <SessionSidebar activeSessionId={sessionId} onNavigateToSession={openChat} onStartChat={startChat} />
        <main className="relative my-1.5 mr-1.5 flex min-w-0 flex-1 flex-col overflow-hidden rounded-xl bg-background shadow-minimal">
          <FocusArea zoneId="chat" focusFirst={focusComposer} className="flex min-h-0 flex-1 flex-col">
            {sessionId ? (
              <ChatPage key={sessionId} sessionId={sessionId} textareaRef={textareaRef} />
            ) : isSessions ? (
              <Notice
                title="No chat is open"
                text="Choose one from the list, or start a new one."
                action="New Chat"
                onAction={startChat}
              />
            ) : (
              <Notice
                title="This page does not exist"
                text="Your chats are where you left them."
                action="Return to Chats"
                onAction={() => void navigate('allSessions')}
              />
            )}
          </FocusArea>
          {sessionId && <EscapeHint sessionId={sessionId} />}
        </main>
      </div>
    </div>
  );
}
