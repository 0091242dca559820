import { cn, Spinner } from '@zentrove/ui';
import { ArrowUpRight, ChevronDown, Square } from 'lucide-react';
import { useEffect, useState } from 'react';
import {
  DropdownMenu,
  DropdownMenuTrigger,
  StyledDropdownMenuContent,
  StyledDropdownMenuItem,
  StyledDropdownMenuSeparator,
} from '../../kit/menus/styled-dropdown.tsx';
import type { BackgroundTask } from '../../sessions/background-tasks.ts';
import { showTaskOutput, type TerminalOverlayData } from './task-output.ts';
import { formatElapsed, shortenId } from './task-text.ts';

export interface TaskActionMenuProps {
  task: BackgroundTask;
  /** Gets the task's id. */
  onKillTask: (taskId: string) => void;
  onShowTerminalOverlay?: (data: TerminalOverlayData) => void;
  className?: string;
}

/** A sub-agent or a shell in the background: how long it has run, what it has printed, and the way to stop it. */
export function TaskActionMenu({ task, onKillTask, onShowTerminalOverlay, className }: TaskActionMenuProps) {
  const isShell = task.type === 'shell';
  const elapsedSeconds = useElapsedSeconds(task);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        title="Click for task actions"
        className={cn(
          'inline-flex h-[30px] shrink-0 items-center gap-1.5 rounded-[8px] bg-white px-2.5 text-xs shadow-minimal select-none dark:bg-white/10',
          'hover:bg-white/80 data-[state=open]:bg-white/80 dark:hover:bg-white/8 dark:data-[state=open]:bg-white/8',
          className,
        )}
      >
        <Spinner className="text-[10px]" />
        <span className="text-muted-foreground">{isShell ? 'Shell' : 'Task'}</span>
        <span className="font-mono opacity-80">{shortenId(task.id)}</span>
        <span className="text-muted-foreground tabular-nums">{formatElapsed(elapsedSeconds)}</span>
        <ChevronDown aria-hidden className="size-3 opacity-50" />
      </DropdownMenuTrigger>
      <StyledDropdownMenuContent align="start" sideOffset={4}>
        <StyledDropdownMenuItem onSelect={() => void showTaskOutput(task, onShowTerminalOverlay)}>
          <ArrowUpRight aria-hidden />
          View Output
        </StyledDropdownMenuItem>
        {isShell && (
          <>
            <StyledDropdownMenuSeparator />
            <StyledDropdownMenuItem onSelect={() => onKillTask(task.id)}>
              <Square aria-hidden />
              Stop Task
            </StyledDropdownMenuItem>
          </>
        )}
      </StyledDropdownMenuContent>
    </DropdownMenu>
  );
}

/** Nobody reports how long a shell has run. */
function useElapsedSeconds({ type, startTime, elapsedSeconds }: BackgroundTask): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (type !== 'shell') return undefined;
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, [type]);
  return type === 'shell' ? Math.max(0, Math.floor((now - startTime) / 1000)) : elapsedSeconds;
}
