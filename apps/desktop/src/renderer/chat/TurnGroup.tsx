import { cn, type Turn } from '@zentrove/ui';
import { memo, type ComponentProps } from 'react';
import { AgentTurn } from './AgentTurn.tsx';
import { AuthRequestCard } from './AuthRequestCard.tsx';
import { MessageBubble } from './MessageBubble.tsx';

interface TurnGroupProps extends Omit<
  ComponentProps<typeof AgentTurn>,
  'turn' | 'isExpanded' | 'isLastResponse' | 'sessionId'
> {
  sessionId: string;
  turns: Turn[];
  placeKeys: string[];
  /** Which of the turns come after the last word of the user: those from this index on. */
  lastResponseStart: number;
  expandedTurns: ReadonlySet<string>;
}

/** Some turns in a row. While an answer arrives, only the last group of a long conversation is drawn again. */
export const TurnGroup = memo(function TurnGroup({
  turns,
  placeKeys,
  lastResponseStart,
  expandedTurns,
  waitingCallId,
  ...shared
}: TurnGroupProps) {
  return turns.map((turn, index) => (
    <div key={placeKeys[index]} data-turn={turn.type} className={cn(TURN, SPACING[turn.type])}>
      {turn.type === 'assistant' ? (
        <AgentTurn
          {...shared}
          turn={turn}
          isExpanded={expandedTurns.has(turn.turnId)}
          isLastResponse={index >= lastResponseStart}
          waitingCallId={index >= lastResponseStart ? waitingCallId : undefined}
        />
      ) : turn.type === 'auth-request' ? (
        <AuthRequestCard message={turn.message} sessionId={shared.sessionId} />
      ) : (
        <MessageBubble message={turn.message} />
      )}
    </div>
  ));
}, isDrawnAlike);

/** What is out of sight costs nothing but its place. The sides and the end leave room for what hangs out. */
const TURN = '-mx-6 px-6 [contain-intrinsic-size:auto_300px] [content-visibility:auto]';
const SPACING = { user: 'pt-4 pb-2', system: '', 'auth-request': 'py-2', assistant: 'pt-2 pb-1' };

function isDrawnAlike(before: TurnGroupProps, after: TurnGroupProps): boolean {
  const names = Object.keys({ ...before, ...after }) as (keyof TurnGroupProps)[];
  return names.every((name) => isSame(before[name], after[name]));
}

function isSame(one: unknown, other: unknown): boolean {
  if (!Array.isArray(one) || !Array.isArray(other)) return Object.is(one, other);
  return one.length === other.length && one.every((item, index) => item === other[index]);
}
