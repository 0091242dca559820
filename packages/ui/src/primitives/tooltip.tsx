import { Tooltip as TooltipPrimitive } from 'radix-ui';
import { use, type ComponentProps } from 'react';
import { cn } from '../cn.ts';
import { TooltipDelayContext } from './tooltip-provider.tsx';

export { TooltipProvider } from './tooltip-provider.tsx';

/** A tooltip closes as soon as the pointer leaves its trigger, also for the tooltip itself. */
export function Tooltip(props: ComponentProps<typeof TooltipPrimitive.Root>) {
  return (
    <TooltipPrimitive.Provider delayDuration={use(TooltipDelayContext)} disableHoverableContent>
      <TooltipPrimitive.Root {...props} />
    </TooltipPrimitive.Provider>
  );
}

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
