import { CHAT_LAYOUT, cn, Spinner } from '@zentrove/ui';
import { lazy, Suspense, useEffect, useMemo, useRef, useState, type RefObject } from 'react';
import type { Session, StructuredPromptEnvelope } from '#contract';
import { PendingQuestion, preloadQuestionCards } from '../agent-questions/PendingQuestion.tsx';
import { FreeFormInput } from '../composer/FreeFormInput.tsx';
import { stopTurn } from '../sessions/session-calls.ts';
import type { AppShellContextType } from '../shell-context/AppShellContext.tsx';
import { toTurns } from './chat-turns.ts';
import type { OverlayState } from './overlay-state.ts';
import { ProcessingIndicator } from './ProcessingIndicator.tsx';
import { useOlderTurns } from './useOlderTurns.ts';
import { useStickToEnd } from './useStickToEnd.ts';

// What draws a conversation is large, so it comes after the window's first picture.
const loadTranscript = async () => ({ default: (await import('./Transcript.tsx')).Transcript });
const Transcript = lazy(loadTranscript);
const ChatOverlay = lazy(async () => ({ default: (await import('./ChatOverlay.tsx')).ChatOverlay }));

interface ChatDisplayProps {
  session: Session;
  workspaceName: string;
  messagesLoading?: boolean;
  pendingStructuredPrompt?: StructuredPromptEnvelope;
  /** The text that the composer starts with. */
  inputValue?: string;
  onInputChange?: (text: string) => void;
  onSendMessage: (text: string) => void;
  onRespondToPermission: AppShellContextType['onRespondToPermission'];
  onRespondToUserInput: AppShellContextType['onRespondToUserInput'];
  textareaRef?: RefObject<HTMLTextAreaElement | null>;
}

/** The transcript of one session above, and below it what the user answers with. */
export function ChatDisplay({
  session,
  workspaceName,
  messagesLoading = false,
  pendingStructuredPrompt,
  inputValue,
  onInputChange,
  onSendMessage,
  onRespondToPermission,
  onRespondToUserInput,
  textareaRef,
}: ChatDisplayProps) {
  const { id, messages, isProcessing } = session;
  const { viewportRef, scrollToEnd } = useStickToEnd();
  const ownTextareaRef = useRef<HTMLTextAreaElement>(null);
  const turns = useMemo(() => toTurns(messages, isProcessing), [messages, isProcessing]);
  const turnCount = useOlderTurns(viewportRef, turns.length);
  const [overlay, setOverlay] = useState<OverlayState | null>();
  const composerRef = textareaRef ?? ownTextareaRef;

  useEffect(() => {
    requestAnimationFrame(() => {
      void loadTranscript();
      preloadQuestionCards();
    });
  }, []);

  const submit = (text: string) => {
    onSendMessage(text);
    scrollToEnd();
  };

  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <div
        ref={viewportRef}
        role="log"
        aria-label="Conversation"
        tabIndex={0}
        className="min-h-0 flex-1 overflow-y-auto -outline-offset-2 [scrollbar-gutter:stable_both-edges]"
      >
        <div className={cn('mx-auto flex min-h-full flex-col px-6 py-8', CHAT_LAYOUT.maxWidth)}>
          {messagesLoading && messages.length === 0 && (
            <Spinner className="m-auto text-xl text-muted-foreground" />
          )}
          {messages.length > 0 && (
            <Suspense>
              <Transcript
                sessionId={id}
                sessionFolderPath={session.sessionFolderPath}
                messages={messages}
                turns={turns}
                turnCount={turnCount}
                waitingCallId={pendingStructuredPrompt && getCallId(pendingStructuredPrompt)}
                onOpenOverlay={setOverlay}
              />
            </Suspense>
          )}
          {!messagesLoading && messages.length === 0 && <EmptyState workspaceName={workspaceName} />}
          {isProcessing && !pendingStructuredPrompt && (
            <ProcessingIndicator
              startTime={messages.findLast(({ role }) => role === 'user')?.timestamp}
              statusMessage={session.currentStatus?.message}
            />
          )}
        </div>
      </div>
      {/* In a small window, the text of a question gives way, and what answers it stays in sight. */}
      <div className={cn('mx-auto flex min-h-0 w-full flex-col gap-2 px-4 pb-6', CHAT_LAYOUT.maxWidth)}>
        {pendingStructuredPrompt && (
          <PendingQuestion
            prompt={pendingStructuredPrompt}
            composerRef={composerRef}
            onAllow={(allowed, alwaysAllow) =>
              onRespondToPermission(id, pendingStructuredPrompt.requestId, allowed, alwaysAllow)
            }
            onAnswer={(response) => onRespondToUserInput(id, pendingStructuredPrompt.requestId, response)}
          />
        )}
        <FreeFormInput
          sessionId={id}
          isProcessing={isProcessing}
          inputValue={inputValue}
          onInputChange={onInputChange}
          onSubmit={submit}
          onStop={() => stopTurn(id)}
          inputRef={composerRef}
          autoFocus={!pendingStructuredPrompt}
        />
      </div>
      {overlay !== undefined && (
        <Suspense>
          <ChatOverlay state={overlay} onClose={() => setOverlay(null)} />
        </Suspense>
      )}
    </div>
  );
}

/** The host names each question after the tool call that waits for its answer. */
function getCallId({ requestId }: StructuredPromptEnvelope): string {
  return requestId.replace(/^(?:perm|ask-user)-/, '');
}

function EmptyState({ workspaceName }: { workspaceName: string }) {
  return (
    <p className="m-auto text-center text-base text-balance text-muted-foreground">
      Ask the agent to read, change or run anything in{' '}
      <span className="text-foreground">{workspaceName}</span>.
    </p>
  );
}
