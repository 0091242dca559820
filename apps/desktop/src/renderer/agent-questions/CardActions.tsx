import type { ReactNode } from 'react';

interface CardActionsProps {
  /** Given while the composer, which has it otherwise, is out of sight. It may cover this line for a moment. */
  stopControl?: ReactNode;
  children: ReactNode;
}

/**
 * The last line of a card: what answers it, and at the end what stops the agent instead. It stays in sight where there is so
 * little room that the whole card scrolls.
 */
export function CardActions({ stopControl, children }: CardActionsProps) {
  return (
    <div className="sticky -bottom-4 -mx-4 -mb-4 flex shrink-0 items-end gap-2 bg-inherit px-4 pb-4 *:data-[slot=button]:mb-0.5">
      <div className="flex min-w-0 flex-1 flex-wrap items-center gap-2">{children}</div>
      {stopControl}
    </div>
  );
}
