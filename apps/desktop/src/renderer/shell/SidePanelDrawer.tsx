import type { ReactNode } from 'react';
import { Drawer, DrawerContent, DrawerOverlay, DrawerTitle } from '../kit/dialogs/drawer.tsx';

interface SidePanelDrawerProps {
  isOpen: boolean;
  onClose: () => void;
  children: ReactNode;
}

/** Lays the side panel over the right edge of the window. */
export function SidePanelDrawer({ isOpen, onClose, children }: SidePanelDrawerProps) {
  return (
    // Somebody who selects text in it would otherwise push it away.
    <Drawer open={isOpen} direction="right" handleOnly onOpenChange={(isShown) => isShown || onClose()}>
      <DrawerContent
        aria-describedby={undefined}
        overlay={<DrawerOverlay className="bg-black/25" />}
        className="inset-y-1.5! right-1.5! w-[316px]! overflow-hidden rounded-xl bg-background"
      >
        <DrawerTitle className="sr-only">Chat info</DrawerTitle>
        {children}
      </DrawerContent>
    </Drawer>
  );
}
