import type { ComponentProps } from 'react';

/** The frame of what the agent asks, above the place where the user writes otherwise. */
export function QuestionCard(props: ComponentProps<'div'>) {
  return (
    <div
      {...props}
      role="group"
      className="flex min-h-0 flex-col rounded-2xl bg-input p-4 shadow-minimal ring-1 ring-info/50 outline-offset-1 focus-visible:outline-1 focus-visible:outline-info starting:translate-y-1 starting:opacity-0 motion-safe:transition motion-safe:duration-150"
    />
  );
}
