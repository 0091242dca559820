import type { Turn } from '@zentrove/ui';
import { memo, useCallback, useEffect, useRef } from 'react';
import type { Message, Session } from '#contract';
import { findFirstTurnOfLastResponse, getPlaceKeys } from './chat-turns.ts';
import type { OverlayState } from './overlay-state.ts';
import { TurnGroup } from './TurnGroup.tsx';
import { useTurnCardExpansion } from './useTurnCardExpansion.ts';

interface TranscriptProps extends Pick<Session, 'messages' | 'sessionFolderPath'> {
  sessionId: string;
  turns: Turn[];
  /** How many turns are drawn, from the end. */
  turnCount: number;
  /** The `toolUseId` of the call that waits for the user's word. */
  waitingCallId?: string;
  onOpenOverlay: (overlay: OverlayState) => void;
}

/** All that was said and done in a session, in order. */
export const Transcript = memo(function Transcript({
  sessionId,
  sessionFolderPath,
  messages,
  turns,
  turnCount,
  waitingCallId,
  onOpenOverlay,
}: TranscriptProps) {
  const { expandedTurns, toggleTurn, expandedActivityGroups, setExpandedActivityGroups } =
    useTurnCardExpansion(sessionId);
  const lastResponseStart = findFirstTurnOfLastResponse(turns);
  const findPlanPath = useFindPlanPath(messages);
  const placeKeys = getPlaceKeys(turns);
  const start = Math.max(turns.length - turnCount, 0);
  const firstGroup = Math.floor(start / GROUP_SIZE);
  const groupStarts = Array.from(
    { length: Math.ceil(turns.length / GROUP_SIZE) - firstGroup },
    (_, index) => (firstGroup + index) * GROUP_SIZE,
  );

  return (
    <>
      {start > 0 && (
        <p className="pb-4 text-center text-xs text-muted-foreground select-none">
          ↑ Scroll up for earlier messages ({start} more)
        </p>
      )}
      {groupStarts.map((groupStart) => {
        const from = Math.max(groupStart, start);
        const end = groupStart + GROUP_SIZE;
        return (
          <TurnGroup
            key={groupStart}
            turns={turns.slice(from, end)}
            placeKeys={placeKeys.slice(from, end)}
            sessionId={sessionId}
            sessionFolderPath={sessionFolderPath}
            // In most groups, it is all turns or none.
            lastResponseStart={Math.min(Math.max(lastResponseStart - from, 0), GROUP_SIZE)}
            waitingCallId={end > lastResponseStart ? waitingCallId : undefined}
            expandedTurns={expandedTurns}
            onToggle={toggleTurn}
            expandedActivityGroups={expandedActivityGroups}
            onExpandedActivityGroupsChange={setExpandedActivityGroups}
            onOpenOverlay={onOpenOverlay}
            findPlanPath={findPlanPath}
          />
        );
      })}
    </>
  );
});

/** Counted from the first turn of the conversation, so that a turn never moves to another group. */
const GROUP_SIZE = 20;

/** The function stays the same, so that cards which hold it are not drawn again. */
function useFindPlanPath(messages: Message[]): () => string | undefined {
  const latest = useRef(messages);
  useEffect(() => {
    latest.current = messages;
  }, [messages]);
  return useCallback(() => latest.current.findLast(({ role }) => role === 'plan')?.planPath, []);
}
