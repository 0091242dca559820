import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import {
  DropdownMenuSub,
  StyledDropdownMenuSubContent,
  StyledDropdownMenuSubTrigger,
} from '../../kit/menus/styled-dropdown.tsx';

interface SubMenuProps {
  label: string;
  Icon: LucideIcon | undefined;
  children: ReactNode;
}

export function SubMenu({ label, Icon, children }: SubMenuProps) {
  return (
    <DropdownMenuSub>
      <StyledDropdownMenuSubTrigger>
        {Icon && <Icon aria-hidden />}
        {label}
      </StyledDropdownMenuSubTrigger>
      <StyledDropdownMenuSubContent minWidth="min-w-48">{children}</StyledDropdownMenuSubContent>
    </DropdownMenuSub>
  );
}
