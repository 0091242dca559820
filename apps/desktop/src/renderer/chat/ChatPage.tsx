import { CHAT_LAYOUT, cn } from '@zentrove/ui';
import { useAtomValue, useSetAtom } from 'jotai';
import { lazy, Suspense, useCallback, useEffect, useState, type RefObject } from 'react';
import { DeletedChat } from '../composer/DeletedChat.tsx';
import { usePlanApproval } from '../composer/usePlanApproval.ts';
import { Notice } from '../kit/display/Notice.tsx';
import { getSessionTitle } from '../sessions/session-title.ts';
import {
  ensureSessionMessagesLoadedAtom,
  loadedSessionsAtom,
  removedSessionsAtom,
} from '../sessions/sessions.ts';
import {
  useActiveWorkspace,
  useAppShellContext,
  usePendingStructuredPrompt,
  useSession,
} from '../shell-context/AppShellContext.tsx';
import { ChatDisplay } from './ChatDisplay.tsx';

const DraftMessage = lazy(async () => ({
  default: (await import('../agent-questions/question-cards.ts')).DraftMessage,
}));

interface ChatPageProps {
  sessionId: string;
  textareaRef: RefObject<HTMLTextAreaElement | null>;
}

/** One session: it loads the messages when the session is first shown and keeps the draft of the next one. */
export function ChatPage({ sessionId, textareaRef }: ChatPageProps) {
  const { getDraft, onInputChange, onSendMessage, onRespondToPermission, onRespondToUserInput } =
    useAppShellContext();
  const { pendingDraftPrompts, onRespondToDraftMessage } = useAppShellContext();
  const session = useSession(sessionId);
  const workspace = useActiveWorkspace();
  const pendingStructuredPrompt = usePendingStructuredPrompt(sessionId);
  const isLoaded = useAtomValue(loadedSessionsAtom).has(sessionId);
  const isRemoved = useAtomValue(removedSessionsAtom).has(sessionId);
  const ensureMessagesLoaded = useSetAtom(ensureSessionMessagesLoadedAtom);
  const [hasFailed, setHasFailed] = useState(false);

  const load = useCallback(() => {
    setHasFailed(false);
    ensureMessagesLoaded(sessionId).catch((error: unknown) => {
      console.error('Failed to load messages:', error);
      setHasFailed(true);
    });
  }, [ensureMessagesLoaded, sessionId]);
  useEffect(load, [load]);
  usePlanApproval(sessionId, session?.permissionMode, onSendMessage);

  if (hasFailed) {
    return (
      <Notice
        title="This chat could not be loaded"
        text="Its messages are still on this computer."
        action="Try Again"
        onAction={load}
      />
    );
  }
  if (!session) return isRemoved ? <DeletedChat typedText={getDraft(sessionId)} /> : null;
  return (
    <>
      <header className="flex h-11 shrink-0 items-center justify-center border-b border-border px-6">
        {session.name && <h2 className="truncate font-medium">{getSessionTitle(session)}</h2>}
      </header>
      {pendingDraftPrompts.has(sessionId) && (
        <div
          className={cn(
            'mx-auto flex max-h-1/2 w-full shrink-0 flex-col gap-2 p-4 pb-0',
            CHAT_LAYOUT.maxWidth,
          )}
        >
          <Suspense>
            {pendingDraftPrompts.get(sessionId)?.map((draft) => (
              <DraftMessage
                key={draft.requestId}
                draft={draft}
                onResponse={(response) => onRespondToDraftMessage(sessionId, draft.requestId, response)}
              />
            ))}
          </Suspense>
        </div>
      )}
      <ChatDisplay
        session={session}
        workspaceName={workspace?.name ?? ''}
        messagesLoading={!isLoaded}
        pendingStructuredPrompt={pendingStructuredPrompt}
        inputValue={getDraft(sessionId)}
        onInputChange={(text) => onInputChange(sessionId, text)}
        onSendMessage={(text) => onSendMessage(sessionId, text)}
        onRespondToPermission={onRespondToPermission}
        onRespondToUserInput={onRespondToUserInput}
        textareaRef={textareaRef}
      />
    </>
  );
}
