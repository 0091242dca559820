import { cn } from '@zentrove/ui';
import type { ComponentProps } from 'react';

/** The name of a key, inside running text or a tooltip. */
export function Kbd({ className, ...rest }: ComponentProps<'kbd'>) {
  return (
    <kbd
      data-slot="kbd"
      className={cn(
        'pointer-events-none inline-flex h-5 w-fit min-w-5 items-center justify-center gap-1 rounded-sm px-1',
        'bg-muted font-sans text-xs font-medium text-muted-foreground select-none [:where(&_svg)]:size-3',
        className,
      )}
      {...rest}
    />
  );
}
