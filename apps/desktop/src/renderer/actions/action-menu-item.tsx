import type { ReactNode } from 'react';
import { DropdownMenuShortcut, StyledDropdownMenuItem } from '../kit/menus/styled-dropdown.tsx';
import { useActionLabel, type ActionId } from './index.ts';

interface ActionMenuItemProps {
  action: ActionId;
  onClick: () => void;
  /** Stands in place of the action's own label. */
  children?: ReactNode;
}

/** Named after an action, whose hotkey it shows. What it does is up to the menu. */
export function ActionMenuItem({ action, onClick, children }: ActionMenuItemProps) {
  const { label, hotkey } = useActionLabel(action);
  return (
    <StyledDropdownMenuItem onSelect={onClick}>
      {children || label}
      {hotkey && <DropdownMenuShortcut className="-mr-2">{hotkey}</DropdownMenuShortcut>}
    </StyledDropdownMenuItem>
  );
}
