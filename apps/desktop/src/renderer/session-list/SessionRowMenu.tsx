import { useEffect, useRef, type ComponentProps } from 'react';
import { ContextMenuProvider } from '../kit/menus/menu-context.tsx';
import {
  ContextMenu,
  ContextMenuTrigger,
  StyledContextMenuContent,
} from '../kit/menus/styled-context-menu.tsx';
import { SessionMenu } from './SessionMenu.tsx';

/** Where the user has asked for the menu, in pixels of the window. */
export interface MenuPlace {
  x: number;
  y: number;
}

interface SessionRowMenuProps extends ComponentProps<typeof SessionMenu> {
  place: MenuPlace;
  onClose: () => void;
  /** The menu has closed, and the focus may have been on a row that is gone. */
  onFocusReturn: (event: Event) => void;
}

/** One menu serves all rows: one for each would make a long list slow. */
export function SessionRowMenu({ place, onClose, onFocusReturn, ...menu }: SessionRowMenuProps) {
  const trigger = useRef<HTMLSpanElement>(null);
  useEffect(() => {
    const { x: clientX, y: clientY } = place;
    // The menu opens only by the event that has asked for it, which a row has taken already.
    const event = new MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX, clientY });
    trigger.current?.dispatchEvent(event);
  }, [place]);
  return (
    <ContextMenu onOpenChange={(isOpen) => isOpen || onClose()}>
      <ContextMenuTrigger ref={trigger} className="hidden" />
      <StyledContextMenuContent onCloseAutoFocus={onFocusReturn}>
        <ContextMenuProvider>
          <SessionMenu {...menu} />
        </ContextMenuProvider>
      </StyledContextMenuContent>
    </ContextMenu>
  );
}
