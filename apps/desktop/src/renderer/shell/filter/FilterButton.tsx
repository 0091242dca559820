import { ListFilter } from 'lucide-react';
import { useId, useState, type ComponentProps } from 'react';
import type { SessionFilter } from '#contract/navigation-state';
import { HeaderIconButton } from '../../kit/buttons/HeaderIconButton.tsx';
import { createLateModule } from '../../kit/display/late-module.ts';

const useMenu = createLateModule(() => import('./FilterMenu.tsx'));

/** Opens the menu that says which sessions are listed. It has a colour while some are left out. */
export function FilterButton({ filter }: { filter: SessionFilter }) {
  const id = useId();
  const [isOpen, setIsOpen] = useState<boolean>();
  return (
    <div className="relative flex">
      <HeaderIconButton
        id={id}
        icon={<ListFilter aria-hidden className="size-4" />}
        aria-label="Filter sessions"
        aria-haspopup="menu"
        aria-expanded={isOpen ?? false}
        className={filter.kind === 'allSessions' ? undefined : 'text-accent hover:text-accent'}
        onPointerEnter={useMenu.preload}
        onFocus={useMenu.preload}
        onClick={() => setIsOpen(true)}
      />
      {isOpen !== undefined && (
        <Menu isOpen={isOpen} onOpenChange={setIsOpen} buttonId={id} filter={filter} />
      )}
    </div>
  );
}

function Menu(props: ComponentProps<NonNullable<ReturnType<typeof useMenu>>['FilterMenu']>) {
  const module = useMenu();
  return module && <module.FilterMenu {...props} />;
}
