import { DropdownMenu, DropdownMenuTrigger, StyledDropdownMenuContent } from '@zentrove/ui';
import type { ReactNode } from 'react';

interface TitleMenuProps {
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  /** The id of the title's button, beside which this stands. */
  titleId: string;
  children: ReactNode;
}

/** The menu of a panel's title. It hangs below the chevron at the end of the title. */
export function TitleMenu({ isOpen, onOpenChange, titleId, children }: TitleMenuProps) {
  return (
    <DropdownMenu open={isOpen} onOpenChange={onOpenChange}>
      <DropdownMenuTrigger asChild>
        <span aria-hidden className="pointer-events-none absolute inset-y-0 right-2 w-3.5" />
      </DropdownMenuTrigger>
      <StyledDropdownMenuContent
        align="center"
        sideOffset={8}
        aria-labelledby={titleId}
        onCloseAutoFocus={(event) => {
          event.preventDefault();
          document.getElementById(titleId)?.focus();
        }}
      >
        {children}
      </StyledDropdownMenuContent>
    </DropdownMenu>
  );
}
