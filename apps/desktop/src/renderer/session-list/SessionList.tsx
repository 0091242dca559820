import { cn, Spinner } from '@zentrove/ui';
import { CircleQuestionMark } from 'lucide-react';
import { memo, useDeferredValue, useState, type KeyboardEvent } from 'react';
import { getSessionTitle } from '../sessions/session-title.ts';
import type { ListedSession } from './listed-sessions.ts';
import { formatAge } from './session-age.ts';
import { useCurrentMinute } from './useCurrentMinute.ts';

/** More than fit on a screen. */
const FIRST_ROWS = 60;

interface SessionListProps {
  /** In the order in which they are shown. */
  items: ListedSession[];
  activeSessionId: string | undefined;
  /** The agents of these sessions wait for an answer of the user. */
  waitingSessions?: Pick<ReadonlyMap<string, unknown>, 'has'>;
  onNavigateToSession: (sessionId: string) => void;
}

export function SessionList({
  items,
  activeSessionId,
  waitingSessions,
  onNavigateToSession,
}: SessionListProps) {
  const now = useCurrentMinute();
  // Thousands of rows take a while to draw. The window can be used as soon as the first ones are there.
  const rows = useDeferredValue(items, items.slice(0, FIRST_ROWS));
  // One stop for the Tab key, where the focus is or would come in; the arrow keys lead from row to row.
  const [focusedId, setFocusedId] = useState<string>();
  const tabStopId =
    [focusedId, activeSessionId].find((id) => rows.some((row) => row.id === id)) ?? rows[0]?.id;
  return (
    <div
      role="listbox"
      aria-label="Sessions"
      className="flex min-h-0 flex-1 flex-col gap-px overflow-y-auto px-2 pt-1 pb-4"
      onKeyDown={moveFocus}
      onFocus={({ target, currentTarget }) => {
        setFocusedId(rows[[...currentTarget.children].indexOf(target)]?.id);
      }}
      onBlur={() => setFocusedId(undefined)}
    >
      {rows.map((session) => (
        <SessionItem
          key={session.id}
          session={session}
          age={formatAge(session.lastMessageAt, now)}
          isActive={session.id === activeSessionId}
          isTabStop={session.id === tabStopId}
          isWaiting={waitingSessions?.has(session.id) ?? false}
          onNavigateToSession={onNavigateToSession}
        />
      ))}
    </div>
  );
}

interface SessionItemProps {
  session: ListedSession;
  age: string;
  isActive: boolean;
  isTabStop: boolean;
  isWaiting: boolean;
  onNavigateToSession: (sessionId: string) => void;
}

const SessionItem = memo(function SessionItem({
  session,
  age,
  isActive,
  isTabStop,
  isWaiting,
  onNavigateToSession,
}: SessionItemProps) {
  const title = getSessionTitle(session);
  return (
    <button
      type="button"
      role="option"
      aria-selected={isActive}
      tabIndex={isTabStop ? 0 : -1}
      title={title}
      onClick={() => onNavigateToSession(session.id)}
      className={cn(
        'flex h-8 shrink-0 items-center gap-2 rounded-lg px-2.5 text-left -outline-offset-2 [content-visibility:auto]',
        isActive ? 'bg-foreground/8 font-medium' : 'text-foreground/85 hover:bg-foreground/5',
        session.hasUnread && 'font-medium text-foreground',
      )}
    >
      <span className="min-w-0 flex-1 truncate">{title}</span>
      {isWaiting ? (
        <CircleQuestionMark role="img" aria-label="Waits for your answer" className="size-3.5 text-info" />
      ) : session.isProcessing ? (
        <span role="img" aria-label="Working" className="flex text-accent">
          <Spinner className="text-[10px]" />
        </span>
      ) : (
        <>
          {session.hasUnread && (
            <span role="img" aria-label="Unread" className="size-1.5 shrink-0 rounded-full bg-accent" />
          )}
          <span className="text-xs font-normal text-muted-foreground tabular-nums">{age}</span>
        </>
      )}
    </button>
  );
});

function moveFocus(event: KeyboardEvent<HTMLElement>) {
  const rows = [...event.currentTarget.children] as HTMLElement[];
  const current = rows.indexOf(document.activeElement as HTMLElement);
  const target = { ArrowDown: current + 1, ArrowUp: current - 1, Home: 0, End: rows.length - 1 }[event.key];
  if (target === undefined) return;
  event.preventDefault();
  rows[target]?.focus();
}
