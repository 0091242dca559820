interface EmptyChatProps {
  workspaceName?: string;
  /** For a small chat in a popover, which changes one thing. */
  compactMode: boolean;
}

/** Stands in place of a transcript that has nothing yet. */
export function EmptyChat({ workspaceName = 'this workspace', compactMode }: EmptyChatProps) {
  if (compactMode) {
    return (
      <div className="pointer-events-none m-auto text-center text-balance select-none">
        <p className="text-sm text-muted-foreground">What would you like to change?</p>
        <p className="mt-1 text-xs text-muted-foreground">Just describe it — I'll handle the rest</p>
      </div>
    );
  }
  return (
    <p className="m-auto text-center text-base text-balance text-muted-foreground">
      Ask the agent to read, change or run anything in{' '}
      <span className="text-foreground">{workspaceName}</span>.
    </p>
  );
}
