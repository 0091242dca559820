import type { ReactNode } from 'react';
import { Drawer, DrawerContent, DrawerOverlay, DrawerTitle } from '../kit/dialogs/drawer.tsx';

interface SidePanelDrawerProps {
  isOpen: boolean;
  onClose: () => void;
  /** Where the focus goes when it has closed. */
  focusComposer: () => void;
  children: ReactNode;
}

/** Lays the side panel over the right edge of the window. */
export function SidePanelDrawer({ isOpen, onClose, focusComposer, children }: SidePanelDrawerProps) {
  return (
    <Drawer
      open={isOpen}
      direction="right"
      // Somebody who selects text in it would otherwise push it away.
      handleOnly
      // From outside, the Tab key would lead through the chat below.
      autoFocus
      onOpenChange={(isShown) => isShown || onClose()}
    >
      <DrawerContent
        aria-describedby={undefined}
        onCloseAutoFocus={(event) => {
          event.preventDefault();
          focusComposer();
        }}
        overlay={<DrawerOverlay className="bg-black/25" />}
        className="inset-y-1.5! right-1.5! w-[316px]! overflow-hidden rounded-xl bg-background"
      >
        <DrawerTitle className="sr-only">Chat info</DrawerTitle>
        {children}
      </DrawerContent>
    </Drawer>
  );
}
