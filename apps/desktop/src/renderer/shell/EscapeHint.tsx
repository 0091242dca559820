import { useEscapeInterrupt } from '../composer/EscapeInterruptContext.tsx';

/** Says below the composer how to stop the agent, once Escape was pressed. */
export function EscapeHint({ sessionId }: { sessionId: string }) {
  const { showEscapeOverlay } = useEscapeInterrupt(sessionId);
  return (
    <p role="status" className="absolute inset-x-0 bottom-1 text-center text-xs text-muted-foreground">
      {showEscapeOverlay && <span className="bg-background px-16">Press Esc again to interrupt</span>}
    </p>
  );
}
