import { ChevronDown, ChevronUp } from 'lucide-react';
import { useDeferredValue, useMemo, useRef, useState, type ReactElement, type ReactNode } from 'react';
import { useAction } from '../actions/index.ts';
import { HeaderIconButton } from '../kit/buttons/HeaderIconButton.tsx';
import { AppShellProvider, useAppShellContext } from '../shell-context/AppShellContext.tsx';
import type { ChatDisplayHandle } from '../shell-context/handles.ts';
import { useSearch } from './SearchContext.tsx';

const NOTHING = { count: 0, index: 0 };

/** Has the open chats mark what the window is searched for, and steps through the places in the active one. */
export function ChatSearch({ children }: { children: ReactNode }) {
  const context = useAppShellContext();
  const { query } = useSearch();
  // The list of sessions comes first: it has to keep up with whoever types.
  const isSearching = query !== undefined;
  const markedQuery = useDeferredValue(query);
  const chatDisplayRef = useRef<ChatDisplayHandle>(null);
  const [matches, setMatches] = useState(NOTHING);
  const canStep = Boolean(query?.trim()) && matches.count > 0;

  const goToNext = () => chatDisplayRef.current?.goToNextMatch();
  const goToPrevious = () => chatDisplayRef.current?.goToPrevMatch();
  useAction('chat.nextSearchMatch', goToNext, { enabled: () => canStep });
  useAction('chat.prevSearchMatch', goToPrevious, { enabled: () => canStep });

  const value = useMemo(
    () => ({
      ...context,
      sessionListSearchQuery: isSearching ? markedQuery : undefined,
      isSearchModeActive: isSearching,
      chatDisplayRef,
      onChatMatchInfoChange: setMatches,
    }),
    [context, isSearching, markedQuery],
  );
  return (
    <AppShellProvider value={value}>
      {children}
      {canStep && (
        <div
          role="group"
          aria-label="Places in this chat"
          className="absolute top-[58px] left-1/2 z-(--z-panel) flex -translate-x-1/2 items-center gap-0.5 rounded-full bg-popover-solid py-0.5 pr-1 pl-3 shadow-modal-small"
        >
          <span role="status" className="pr-1 text-xs text-muted-foreground tabular-nums">
            {matches.index + 1} of {matches.count.toLocaleString('en')}
          </span>
          <StepButton
            action="Previous"
            icon={<ChevronUp aria-hidden className="size-4" />}
            onClick={goToPrevious}
          />
          <StepButton
            action="Next"
            icon={<ChevronDown aria-hidden className="size-4" />}
            onClick={goToNext}
          />
        </div>
      )}
    </AppShellProvider>
  );
}

function StepButton({ action, ...rest }: { action: string; icon: ReactElement; onClick: () => void }) {
  return <HeaderIconButton tooltip={action} className="size-6 rounded-full" {...rest} />;
}
