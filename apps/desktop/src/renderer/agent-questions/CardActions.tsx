import { Square } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../kit/buttons/button.tsx';

interface CardActionsProps {
  /** Given while the composer, which has this button otherwise, is out of sight. */
  onStop?: () => void;
  children: ReactNode;
}

/** The last line of a card: what answers it, and at the end what stops the agent instead. */
export function CardActions({ onStop, children }: CardActionsProps) {
  return (
    <div className="flex shrink-0 items-end gap-2">
      <div className="flex min-w-0 flex-1 flex-wrap items-center gap-2">{children}</div>
      {onStop && (
        <Button
          size="icon"
          aria-label="Stop"
          title="Stop"
          onClick={onStop}
          className="-mr-2 -mb-2 size-8 rounded-full"
        >
          <Square aria-hidden className="size-3! fill-current" />
        </Button>
      )}
    </div>
  );
}
