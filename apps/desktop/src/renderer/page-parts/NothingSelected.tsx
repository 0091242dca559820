import type { ReactNode } from 'react';

/** Stands in place of a page while nothing of the list is chosen. */
export function NothingSelected({ icon, children }: { icon: ReactNode; children: string }) {
  return (
    <p className="flex h-full items-center justify-center gap-2 p-6 text-muted-foreground [&>svg]:size-4">
      {icon}
      {children}
    </p>
  );
}
