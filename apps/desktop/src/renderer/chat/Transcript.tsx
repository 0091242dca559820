import { cn, type Turn } from '@zentrove/ui';
import { memo, useCallback, useEffect, useRef } from 'react';
import type { Message, Session } from '#contract';
import { AgentTurn } from './AgentTurn.tsx';
import { AuthRequestCard } from './AuthRequestCard.tsx';
import { findFirstTurnOfLastResponse, getPlaceKeys } from './chat-turns.ts';
import { MessageBubble } from './MessageBubble.tsx';
import type { OverlayState } from './overlay-state.ts';
import { useTurnCardExpansion } from './useTurnCardExpansion.ts';

interface TranscriptProps extends Pick<Session, 'messages' | 'sessionFolderPath'> {
  sessionId: string;
  turns: Turn[];
  /** How many turns are drawn, from the end. */
  turnCount: number;
  onOpenOverlay: (overlay: OverlayState) => void;
}

/** All that was said and done in a session, in order. */
export const Transcript = memo(function Transcript({
  sessionId,
  sessionFolderPath,
  messages,
  turns,
  turnCount,
  onOpenOverlay,
}: TranscriptProps) {
  const { expandedTurns, toggleTurn, expandedActivityGroups, setExpandedActivityGroups } =
    useTurnCardExpansion(sessionId);
  const lastResponseStart = findFirstTurnOfLastResponse(turns);
  const findPlanPath = useFindPlanPath(messages);
  const placeKeys = getPlaceKeys(turns);
  const start = Math.max(turns.length - turnCount, 0);

  return (
    <>
      {start > 0 && (
        <p className="pb-4 text-center text-xs text-muted-foreground select-none">
          ↑ Scroll up for earlier messages ({start} more)
        </p>
      )}
      {turns.slice(start).map((turn, index) => (
        <div key={placeKeys[start + index]} data-turn={turn.type} className={cn(TURN, SPACING[turn.type])}>
          {turn.type === 'assistant' ? (
            <AgentTurn
              turn={turn}
              sessionId={sessionId}
              sessionFolderPath={sessionFolderPath}
              isExpanded={expandedTurns.has(turn.turnId)}
              onToggle={toggleTurn}
              expandedActivityGroups={expandedActivityGroups}
              onExpandedActivityGroupsChange={setExpandedActivityGroups}
              isLastResponse={start + index >= lastResponseStart}
              onOpenOverlay={onOpenOverlay}
              findPlanPath={findPlanPath}
            />
          ) : turn.type === 'auth-request' ? (
            <AuthRequestCard message={turn.message} sessionId={sessionId} />
          ) : (
            <MessageBubble message={turn.message} />
          )}
        </div>
      ))}
    </>
  );
});

/** What is out of sight costs nothing but its place. The sides and the end leave room for what hangs out. */
const TURN = '-mx-6 px-6 [contain-intrinsic-size:auto_300px] [content-visibility:auto]';
const SPACING = { user: 'pt-4 pb-2', system: '', 'auth-request': 'py-2', assistant: 'pt-2 pb-1' };

/** The function stays the same, so that cards which hold it are not drawn again. */
function useFindPlanPath(messages: Message[]): () => string | undefined {
  const latest = useRef(messages);
  useEffect(() => {
    latest.current = messages;
  }, [messages]);
  return useCallback(() => latest.current.findLast(({ role }) => role === 'plan')?.planPath, []);
}
