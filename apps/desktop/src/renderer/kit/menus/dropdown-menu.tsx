import { cn, moveInMenu } from '@zentrove/ui';
import { DropdownMenu as MenuPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { createMenuParts, PANEL } from './menu-parts.tsx';

export { DropdownMenuShortcut } from '@zentrove/ui';

export const DropdownMenu = MenuPrimitive.Root;
export const DropdownMenuGroup = MenuPrimitive.Group;
export const DropdownMenuPortal = MenuPrimitive.Portal;
export const DropdownMenuRadioGroup = MenuPrimitive.RadioGroup;
export const DropdownMenuSub = MenuPrimitive.Sub;

const parts = createMenuParts('dropdown-menu', MenuPrimitive);
export const DropdownMenuCheckboxItem = parts.CheckboxItem;
export const DropdownMenuItem = parts.Item;
export const DropdownMenuLabel = parts.Label;
export const DropdownMenuRadioItem = parts.RadioItem;
export const DropdownMenuSubContent = parts.SubContent;
export const DropdownMenuSubTrigger = parts.SubTrigger;

export function DropdownMenuTrigger({ className, ...rest }: ComponentProps<typeof MenuPrimitive.Trigger>) {
  return (
    <MenuPrimitive.Trigger
      data-slot="dropdown-menu-trigger"
      className={cn('select-none', className)}
      {...rest}
    />
  );
}

export function DropdownMenuContent({
  className,
  sideOffset = 4,
  ...rest
}: ComponentProps<typeof MenuPrimitive.Content>) {
  return (
    <DropdownMenuPortal>
      <MenuPrimitive.Content
        data-slot="dropdown-menu-content"
        sideOffset={sideOffset}
        className={cn(PANEL, className)}
        onKeyDownCapture={moveInMenu}
        {...rest}
      />
    </DropdownMenuPortal>
  );
}

export function DropdownMenuSeparator({
  className,
  ...rest
}: ComponentProps<typeof MenuPrimitive.Separator>) {
  return (
    <MenuPrimitive.Separator
      data-slot="dropdown-menu-separator"
      className={cn('-mx-1 my-1 h-px shrink-0 bg-border', className)}
      {...rest}
    />
  );
}
