import type { LabelConfig } from '@zentrove/core/labels/label-config';
import { useEffect, useMemo, useRef, useState, type KeyboardEvent } from 'react';
import type { SessionFilter } from '#contract/navigation-state';
import { Input } from '../../kit/forms/input.tsx';
import { LabelIcon } from '../../kit/icons/LabelIcon.tsx';
import { StyledDropdownMenuSeparator } from '../../kit/menus/styled-dropdown.tsx';
import { filterItems, filterSessionStatuses, listItems } from '../../labels/label-search.ts';
import type { SessionStatus } from '../../statuses/session-status.tsx';
import { toggleMode } from './filter-modes.ts';
import { FilterEntryItem } from './FilterEntryItem.tsx';
import { FilterLabelItems } from './FilterLabelItems.tsx';
import type { useNarrowing } from './useNarrowing.ts';

interface NarrowingMenuProps {
  filter: SessionFilter;
  statuses: SessionStatus[];
  labels: LabelConfig[];
  filters: ReturnType<typeof useNarrowing>;
}

/** The content of a menu that narrows a list by statuses and labels, which can be searched. */
export function NarrowingMenu({ filter, statuses, labels, filters }: NarrowingMenuProps) {
  const { statusFilter, labelFilter, changeStatusFilter, changeLabelFilter } = filters;
  const pinnedId = filter.kind === 'label' && filter.labelId !== '__all__' ? filter.labelId : undefined;
  const [text, setText] = useState('');
  const [highlighted, setHighlighted] = useState(0);
  const labelItems = useMemo(() => listItems(labels), [labels]);
  const isSearching = text.trim() !== '';
  const found = isSearching
    ? [
        ...filterSessionStatuses(statuses, text).map((status) => ({ status })),
        ...filterItems(labelItems, text).map((item) => ({ item })),
      ]
    : [];

  const list = useRef<HTMLDivElement>(null);
  useEffect(() => {
    list.current?.querySelector('[data-filter-selected="true"]')?.scrollIntoView({ block: 'nearest' });
  }, [highlighted]);

  const handleKey = (event: KeyboardEvent) => {
    // The menu would take letters for the start of an item's name.
    if (event.key !== 'Escape' && event.key !== 'Tab') event.stopPropagation();
    if (!isSearching || event.nativeEvent.isComposing) return;
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (step) setHighlighted((highlighted + step + found.length) % Math.max(1, found.length));
    else if (event.key !== 'Enter') return;
    event.preventDefault();
    const chosen = event.key === 'Enter' && found[highlighted];
    if (!chosen) return;
    if ('status' in chosen) changeStatusFilter(toggleMode(chosen.status.id));
    else if (chosen.item.id !== pinnedId) changeLabelFilter(toggleMode(chosen.item.id));
  };

  const drawStatus = (status: SessionStatus) => (
    <FilterEntryItem
      key={status.id}
      id={status.id}
      icon={status.icon}
      iconColor={status.iconColorable ? status.resolvedColor : undefined}
      label={status.label}
      modes={statusFilter}
      onChange={changeStatusFilter}
    />
  );
  return (
    <>
      <Input
        aria-label="Find a status or label"
        placeholder="Find a status or label"
        value={text}
        onChange={(event) => {
          setText(event.target.value);
          setHighlighted(0);
        }}
        onKeyDown={handleKey}
        className="mb-1 h-7"
      />
      <div ref={list} className="flex max-h-80 flex-col gap-0.5 overflow-y-auto">
        {found.map((entry, index) => (
          <div
            key={'status' in entry ? `status:${entry.status.id}` : `label:${entry.item.id}`}
            data-filter-selected={index === highlighted}
            className="rounded-[4px] data-[filter-selected=true]:bg-foreground/5"
          >
            {'status' in entry ? (
              drawStatus(entry.status)
            ) : (
              <FilterEntryItem
                id={entry.item.id}
                icon={<LabelIcon label={entry.item.config} size="lg" />}
                label={`${entry.item.parentPath ?? ''}${entry.item.label}`}
                modes={labelFilter}
                onChange={changeLabelFilter}
                isPinned={entry.item.id === pinnedId}
              />
            )}
          </div>
        ))}
        {isSearching && found.length === 0 && (
          <p className="px-2 py-1.5 text-muted-foreground">Nothing found</p>
        )}
        {!isSearching && (
          <>
            {statuses.map(drawStatus)}
            {statuses.length > 0 && labels.length > 0 && <StyledDropdownMenuSeparator />}
            <FilterLabelItems
              labels={labels}
              modes={labelFilter}
              onChange={changeLabelFilter}
              pinnedId={pinnedId}
            />
          </>
        )}
      </div>
    </>
  );
}
