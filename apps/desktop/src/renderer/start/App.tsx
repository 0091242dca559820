import { useSetAtom } from 'jotai';
import { useCallback, useMemo } from 'react';
import { useDrafts } from '../composer/useDrafts.ts';
import { answerPermissionRequest, answerUserInput } from '../sessions/session-calls.ts';
import { createSessionAtom } from '../sessions/sessions.ts';
import { usePromptQueues } from '../sessions/usePromptQueues.ts';
import { useSendMessage } from '../sessions/useSendMessage.ts';
import { useSessionEvents } from '../sessions/useSessionEvents.ts';
import type { AppShellContextType } from '../shell-context/AppShellContext.tsx';
import { AppShell } from '../shell/AppShell.tsx';
import { LoadingScreen } from './LoadingScreen.tsx';
import { StartFailure } from './StartFailure.tsx';
import { useStartUp } from './useStartUp.ts';
import { useWindowCloseHandler } from './useWindowCloseHandler.ts';

/** The root of every window: it starts up, takes the host's events, and owns what all screens share. */
export function App() {
  const drafts = useDrafts();
  const { appState, retry } = useStartUp(drafts.load);
  const promptQueues = usePromptQueues();
  useSessionEvents(promptQueues);
  useWindowCloseHandler();

  const { pendingStructuredPrompts, dequeueStructuredPrompt } = promptQueues;
  const onSendMessage = useSendMessage();
  const onCreateSession = useSetAtom(createSessionAtom);

  const onRespondToPermission: AppShellContextType['onRespondToPermission'] = useCallback(
    async (sessionId, requestId, allowed, alwaysAllow) => {
      const hasArrived = await answerPermissionRequest(sessionId, requestId, allowed, alwaysAllow);
      if (hasArrived) dequeueStructuredPrompt(sessionId, requestId);
    },
    [dequeueStructuredPrompt],
  );
  const onRespondToUserInput: AppShellContextType['onRespondToUserInput'] = useCallback(
    async (sessionId, requestId, response) => {
      const hasArrived = await answerUserInput(sessionId, requestId, response);
      if (hasArrived) dequeueStructuredPrompt(sessionId, requestId);
    },
    [dequeueStructuredPrompt],
  );

  const contextValue = useMemo(
    () =>
      appState.state === 'ready' && {
        workspaces: appState.workspaces,
        activeWorkspaceId: appState.workspaceId,
        pendingStructuredPrompts,
        getDraft: drafts.get,
        onInputChange: drafts.change,
        onCreateSession,
        onSendMessage,
        onRespondToPermission,
        onRespondToUserInput,
      },
    [
      appState,
      pendingStructuredPrompts,
      drafts,
      onCreateSession,
      onSendMessage,
      onRespondToPermission,
      onRespondToUserInput,
    ],
  );

  if (contextValue) return <AppShell contextValue={contextValue} />;
  if (appState.state === 'failed') return <StartFailure reason={appState.reason} onRetry={retry} />;
  return <LoadingScreen />;
}
