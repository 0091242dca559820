import type { ReactNode } from 'react';
import { cn } from '../cn.ts';

export function InlineCode({ className, children }: { className?: string; children?: ReactNode }) {
  return (
    <code
      className={cn(
        'rounded-[5px] border border-foreground/8 bg-foreground/4 px-[0.3em] py-[0.1em] font-mono text-[0.87em] text-foreground/90',
        className,
      )}
    >
      {children}
    </code>
  );
}
