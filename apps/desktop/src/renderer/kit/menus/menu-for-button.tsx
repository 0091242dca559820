import type { ComponentProps } from 'react';
import { DropdownMenu, DropdownMenuTrigger, StyledDropdownMenuContent } from './styled-dropdown.tsx';

interface MenuForButtonProps extends ComponentProps<typeof StyledDropdownMenuContent> {
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  /** The id of the button, which gets the focus back where `onCloseAutoFocus` says nothing else. */
  buttonId: string;
  /** Where the menu hangs on the element around the button. Without it, that is all of the element. */
  placeClassName?: string;
}

/** The menu of a button that stands in the window before the menu is loaded, and so cannot be its trigger. */
export function MenuForButton({
  isOpen,
  onOpenChange,
  buttonId,
  placeClassName = 'inset-0',
  ...content
}: MenuForButtonProps) {
  return (
    <DropdownMenu open={isOpen} onOpenChange={onOpenChange}>
      <DropdownMenuTrigger asChild>
        <span aria-hidden className={`pointer-events-none absolute ${placeClassName}`} />
      </DropdownMenuTrigger>
      <StyledDropdownMenuContent
        aria-labelledby={buttonId}
        onCloseAutoFocus={(event) => {
          event.preventDefault();
          document.getElementById(buttonId)?.focus();
        }}
        {...content}
      />
    </DropdownMenu>
  );
}
