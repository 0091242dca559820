import { Notice } from '../kit/display/Notice.tsx';
import { ProblemStrip } from '../problems/ProblemStrip.tsx';
import { useProblems } from '../problems/useProblems.ts';

/** Stands in the place of a workspace that cannot be opened, below what the host knows to be wrong. */
export function StartFailure({ reason, onRetry }: { reason: string; onRetry: () => void }) {
  const problems = useProblems('');
  return (
    <div className="flex h-full flex-col bg-background">
      <ProblemStrip problems={problems} />
      <div className="min-h-0 flex-1">
        <Notice
          title="This workspace could not be opened"
          text={reason}
          action="Try Again"
          onAction={onRetry}
        />
      </div>
    </div>
  );
}
