import { Check, Trash2, X } from 'lucide-react';
import { useRef, type ComponentProps } from 'react';
import { flushSync } from 'react-dom';
import {
  DropdownMenuSub,
  StyledDropdownMenuItem,
  StyledDropdownMenuSeparator,
  StyledDropdownMenuSubContent,
  StyledDropdownMenuSubTrigger,
} from '../../kit/menus/styled-dropdown.tsx';
import type { FilterMode, FilterModes } from '../../session-list/session-match.ts';
import { setMode, toggleMode, type ChangeModes } from './filter-modes.ts';
import { FilterMenuRow, FilterModeBadge } from './FilterMenuRow.tsx';

interface FilterEntryItemProps extends Omit<ComponentProps<typeof FilterMenuRow>, 'accessory'> {
  id: string;
  modes: FilterModes;
  onChange: ChangeModes;
  /** It belongs to the list itself, so it stays. */
  isPinned?: boolean;
}

/** A status or label by which the list can be narrowed. Once it is chosen, it has a menu of its own. */
export function FilterEntryItem({ id, modes, onChange, isPinned = false, ...row }: FilterEntryItemProps) {
  const mode = isPinned ? undefined : modes.get(id);
  const item = useRef<HTMLDivElement>(null);
  const toggle = () => {
    flushSync(() => onChange(toggleMode(id)));
    // An item with a menu has taken the place of one without, or the other way round, and the keys go on from it.
    item.current?.focus();
  };
  if (!mode) {
    return (
      <StyledDropdownMenuItem ref={item} disabled={isPinned} onSelect={keepOpen(toggle)}>
        <FilterMenuRow {...row} accessory={isPinned && <Check aria-label="Always on" />} />
      </StyledDropdownMenuItem>
    );
  }
  return (
    <DropdownMenuSub>
      <StyledDropdownMenuSubTrigger ref={item} onClick={keepOpen(toggle)}>
        <FilterMenuRow {...row} accessory={<FilterModeBadge mode={mode} />} />
      </StyledDropdownMenuSubTrigger>
      <StyledDropdownMenuSubContent minWidth="min-w-[140px]">
        <FilterModeSubMenuItems
          mode={mode}
          onChange={(next) => (next ? onChange(setMode(id, next)) : toggle())}
        />
      </StyledDropdownMenuSubContent>
    </DropdownMenuSub>
  );
}

const MODES = [
  { mode: 'include', label: 'Include', Icon: Check },
  { mode: 'exclude', label: 'Exclude', Icon: X },
] as const;

interface FilterModeSubMenuItemsProps {
  mode: FilterMode;
  /** Without a mode, the entry goes. */
  onChange: (mode?: FilterMode) => void;
}

export function FilterModeSubMenuItems({ mode: current, onChange }: FilterModeSubMenuItemsProps) {
  return (
    <>
      {MODES.map(({ mode, label, Icon }) => (
        <StyledDropdownMenuItem
          key={mode}
          role="menuitemradio"
          aria-checked={mode === current}
          className={mode === current ? 'bg-foreground/5' : undefined}
          onSelect={keepOpen(() => onChange(mode))}
        >
          <Icon aria-hidden />
          {label}
        </StyledDropdownMenuItem>
      ))}
      <StyledDropdownMenuSeparator />
      <StyledDropdownMenuItem onSelect={keepOpen(() => onChange())}>
        <Trash2 aria-hidden />
        Clear
      </StyledDropdownMenuItem>
    </>
  );
}

/** A menu in which several things are chosen does not close with each. */
function keepOpen(act: () => void) {
  return (event: { preventDefault: () => void }) => {
    event.preventDefault();
    act();
  };
}
