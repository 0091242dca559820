import { Spinner } from '@zentrove/ui';
import { useEffect, useState } from 'react';

interface ProcessingIndicatorProps {
  /** When the turn has begun. */
  startTime?: number;
  /** What the agent does, or waits for. */
  statusMessage?: string;
}

/** Stands at the end of the transcript while the agent works on its turn. */
export function ProcessingIndicator({ startTime, statusMessage = 'Working…' }: ProcessingIndicatorProps) {
  const [shownAt] = useState(Date.now);
  const [now, setNow] = useState(shownAt);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, []);
  const elapsed = Math.floor((now - (startTime ?? shownAt)) / 1000);

  return (
    <div className="mt-5 flex items-center gap-2 text-muted-foreground">
      <Spinner className="shrink-0 text-[10px]" />
      <span className="min-w-0">{statusMessage}</span>
      {/* Read out every second, the time would drown the answer. */}
      {elapsed > 0 && (
        <span aria-hidden className="tabular-nums">
          {formatElapsed(elapsed)}
        </span>
      )}
    </div>
  );
}

function formatElapsed(seconds: number): string {
  if (seconds < 60) return `${seconds}s`;
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
