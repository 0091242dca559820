import { Popover as PopoverPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from '../../lib/utils.ts';

/** The surface of what opens beside its trigger, and how it comes and goes. */
export const FLOATING_PANEL =
  'popover-styled z-(--z-dropdown) outline-none ' +
  'data-[state=open]:animate-in data-[state=open]:fade-in-0 data-[state=open]:zoom-in-95 ' +
  'data-[state=closed]:animate-out data-[state=closed]:fade-out-0 data-[state=closed]:zoom-out-95 ' +
  'data-[side=bottom]:slide-in-from-top-2 data-[side=bottom]:slide-out-to-top-2 ' +
  'data-[side=left]:slide-in-from-right-2 data-[side=left]:slide-out-to-right-2 ' +
  'data-[side=right]:slide-in-from-left-2 data-[side=right]:slide-out-to-left-2 ' +
  'data-[side=top]:slide-in-from-bottom-2 data-[side=top]:slide-out-to-bottom-2';

export const Popover = PopoverPrimitive.Root;

export function PopoverTrigger(props: ComponentProps<typeof PopoverPrimitive.Trigger>) {
  return <PopoverPrimitive.Trigger data-slot="popover-trigger" {...props} />;
}

export function PopoverAnchor(props: ComponentProps<typeof PopoverPrimitive.Anchor>) {
  return <PopoverPrimitive.Anchor data-slot="popover-anchor" {...props} />;
}

export function PopoverContent({
  className,
  align = 'center',
  sideOffset = 4,
  collisionPadding = 20,
  ...rest
}: ComponentProps<typeof PopoverPrimitive.Content>) {
  return (
    <PopoverPrimitive.Portal>
      <PopoverPrimitive.Content
        data-slot="popover-content"
        align={align}
        sideOffset={sideOffset}
        collisionPadding={collisionPadding}
        className={cn(
          FLOATING_PANEL,
          'w-72 origin-(--radix-popover-content-transform-origin) p-4',
          className,
        )}
        {...rest}
      />
    </PopoverPrimitive.Portal>
  );
}
