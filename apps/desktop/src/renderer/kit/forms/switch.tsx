import { cn } from '@zentrove/ui';
import { Switch as SwitchPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';

export function Switch({ className, ...rest }: ComponentProps<typeof SwitchPrimitive.Root>) {
  return (
    <SwitchPrimitive.Root
      data-slot="switch"
      className={cn(
        'inline-flex h-[1.15rem] w-8 shrink-0 items-center rounded-full border border-transparent transition-colors',
        'bg-foreground/15 data-[state=checked]:bg-foreground dark:bg-foreground/12 dark:data-[state=checked]:bg-foreground',
        'disabled:cursor-not-allowed disabled:opacity-50',
        className,
      )}
      {...rest}
    >
      <SwitchPrimitive.Thumb
        data-slot="switch-thumb"
        className={cn(
          // The border shows with a contrast theme.
          'size-4 rounded-full border border-transparent bg-background in-data-scenic:bg-popover-solid transition-transform data-[state=checked]:translate-x-[calc(100%-2px)]',
          'dark:data-[state=unchecked]:bg-foreground',
        )}
      />
    </SwitchPrimitive.Root>
  );
}
