import { cn } from '@zentrove/ui';
import type { ComponentProps } from 'react';

/** A button with an icon, for the bar at the top of the window. */
export function TopBarButton({
  isActive,
  className,
  ...rest
}: ComponentProps<'button'> & { isActive?: boolean }) {
  return (
    <button
      type="button"
      aria-pressed={isActive}
      className={cn(
        'inline-flex size-7 shrink-0 items-center justify-center rounded-[6px] transition-colors hover:bg-foreground/5',
        'disabled:pointer-events-none disabled:opacity-30',
        isActive && 'bg-foreground/5',
        className,
      )}
      {...rest}
    />
  );
}
