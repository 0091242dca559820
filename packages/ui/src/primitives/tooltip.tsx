import { Tooltip as TooltipPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from '../cn.ts';

/** A tooltip closes as soon as the pointer leaves its trigger, also for the tooltip itself. */
export function TooltipProvider({
  delayDuration = 300,
  ...rest
}: Omit<ComponentProps<typeof TooltipPrimitive.Provider>, 'disableHoverableContent'>) {
  return <TooltipPrimitive.Provider {...rest} delayDuration={delayDuration} disableHoverableContent />;
}

export const Tooltip = TooltipPrimitive.Root;
export const TooltipTrigger = TooltipPrimitive.Trigger;

export function TooltipContent({
  className,
  sideOffset = 4,
  collisionPadding = 8,
  ...rest
}: ComponentProps<typeof TooltipPrimitive.Content>) {
  return (
    <TooltipPrimitive.Portal>
      <TooltipPrimitive.Content
        data-slot="tooltip-content"
        sideOffset={sideOffset}
        collisionPadding={collisionPadding}
        className={cn(
          // Dark in every theme, so that it stands out from what it lies on.
          'dark z-(--z-tooltip) rounded-[8px] border border-foreground/10 bg-background/80 px-2.5 py-1.5 text-xs text-foreground',
          'shadow-[0_4px_12px_rgba(0,0,0,0.15)] backdrop-blur-xl backdrop-saturate-150 select-none',
          'max-h-(--radix-popper-available-height) max-w-[min(24rem,var(--radix-popper-available-width))] overflow-hidden wrap-anywhere',
          'animate-in duration-100 fade-in-0 data-[state=closed]:animate-out data-[state=closed]:duration-75 data-[state=closed]:fade-out-0',
          className,
        )}
        {...rest}
      />
    </TooltipPrimitive.Portal>
  );
}
