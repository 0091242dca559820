import { useEffect, useId, useState, type ComponentProps } from 'react';
import type { SettingsSubpage } from '#contract/settings-registry';
import { TopBarButton } from '../../kit/buttons/TopBarButton.tsx';
import { createLateModule } from '../../kit/display/late-module.ts';
import { ZentroveSymbol } from '../../kit/icons/ZentroveSymbol.tsx';
import { followTextFields } from './last-text-field.ts';

const useItems = createLateModule(() => import('./AppMenuItems.tsx'));

export interface AppMenuButtonProps {
  onNewChat: () => void;
  onNewWindow?: () => void;
  onOpenSettings: () => void;
  onOpenSettingsSubpage: (page: SettingsSubpage) => void;
  onOpenKeyboardShortcuts: () => void;
  onToggleSidebar?: () => void;
  onToggleFocusMode?: () => void;
}

/** Opens the menu of the app. */
export function AppMenuButton(callbacks: AppMenuButtonProps) {
  const id = useId();
  const [isOpen, setIsOpen] = useState<boolean>();
  const [opener, setOpener] = useState<Element | null>(null);
  useEffect(followTextFields, []);
  const open = () => {
    setOpener(document.activeElement);
    setIsOpen(true);
  };
  return (
    <div className="relative flex shrink-0">
      <TopBarButton
        id={id}
        aria-label="Zentrove menu"
        aria-haspopup="menu"
        aria-expanded={isOpen ?? false}
        className={isOpen ? 'bg-foreground/5' : undefined}
        onPointerEnter={useItems.preload}
        onFocus={useItems.preload}
        // As in the menu bar of a system, whoever chooses with the pointer stays where he writes.
        onMouseDown={(event) => event.preventDefault()}
        onClick={open}
        onKeyDown={(event) => {
          if (event.key !== 'ArrowDown') return;
          event.preventDefault();
          open();
        }}
      >
        <ZentroveSymbol className="size-[18px]" />
      </TopBarButton>
      {isOpen !== undefined && (
        <Items {...callbacks} isOpen={isOpen} onOpenChange={setIsOpen} buttonId={id} opener={opener} />
      )}
    </div>
  );
}

function Items(props: ComponentProps<NonNullable<ReturnType<typeof useItems>>['AppMenuItems']>) {
  const module = useItems();
  return module && <module.AppMenuItems {...props} />;
}
