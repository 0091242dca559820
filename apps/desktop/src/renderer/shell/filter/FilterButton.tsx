import { ListFilter } from 'lucide-react';
import { useId, useState } from 'react';
import type { SessionFilter } from '#contract/navigation-state';
import { HeaderIconButton } from '../../kit/buttons/HeaderIconButton.tsx';
import { createLateComponent } from '../../kit/display/late-module.ts';

const FilterMenu = createLateComponent(async () => (await import('./FilterMenu.tsx')).FilterMenu);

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
        onPointerEnter={FilterMenu.preload}
        onFocus={FilterMenu.preload}
        onClick={() => setIsOpen(true)}
      />
      {isOpen !== undefined && (
        <FilterMenu isOpen={isOpen} onOpenChange={setIsOpen} buttonId={id} filter={filter} />
      )}
    </div>
  );
}
