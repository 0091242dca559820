import type { Problem } from '#contract';
import { createLateComponent } from '../kit/display/late-module.ts';

const ProblemItem = createLateComponent(async () => (await import('./ProblemItem.tsx')).ProblemItem);

/** Says above everything else what is wrong, for as long as it lasts. What may lose something is red. */
export function ProblemStrip({ problems }: { problems: Problem[] }) {
  return (
    // It is there before the first problem, or a screen reader would not tell of that one.
    <div role="status" className="shrink-0">
      {problems.length > 0 && (
        <ul
          aria-label="Problems"
          tabIndex={0}
          className="flex max-h-[25vh] flex-col gap-1 overflow-y-auto px-1.5 pt-1.5 pb-px -outline-offset-2"
        >
          {problems.map((problem) => (
            <ProblemItem key={problem.id} {...problem} />
          ))}
        </ul>
      )}
    </div>
  );
}
