import type { MouseEvent, ReactNode } from 'react';
import type { createEntitySelection } from '../../selection/entity-selection.ts';
import { EntityList } from './entity-list.tsx';
import { EntityRow } from './entity-row.tsx';
import { useEntityListInteractions } from './useEntityListInteractions.ts';

export interface EntityPanelItem {
  title: ReactNode;
  icon?: ReactNode;
  badges?: ReactNode;
  trailing?: ReactNode;
  menu?: ReactNode;
  dataAttributes?: Record<string, string | undefined>;
}

export interface EntityPanelProps<Item> {
  /** What the list holds, for screen readers. */
  label: string;
  items: readonly Item[];
  getId: (item: Item) => string;
  mapItem: (item: Item) => EntityPanelItem;
  selection: ReturnType<typeof createEntitySelection>;
  onItemClick: (item: Item) => void;
  /** The open item, whatever else is selected. */
  selectedId?: string | null;
  emptyState?: ReactNode;
  className?: string;
}

/** A list with keys and multi-selection, for callers that only say what stands in a row. */
export function EntityPanel<Item>({
  label,
  items,
  getId,
  mapItem,
  selection,
  onItemClick,
  selectedId,
  emptyState,
  className,
}: EntityPanelProps<Item>) {
  const open = (item: Item) => onItemClick(item);
  const { listProps, getRowProps } = useEntityListInteractions({
    items,
    getId,
    multiSelect: true,
    selectionStore: selection.useSelectionStore(),
    keyboard: { onNavigate: open, onActivate: open },
  });

  function renderItem(item: Item, index: number) {
    const { menu, ...content } = mapItem(item);
    const row = getRowProps(item, index);
    return (
      <EntityRow
        {...content}
        {...row}
        menuContent={menu}
        isSelected={selectedId === getId(item)}
        showSeparator={index > 0}
        onMouseDown={(event) => {
          row.onMouseDown(event);
          if (isPlainPress(event)) open(item);
        }}
      />
    );
  }

  return (
    <EntityList
      items={items}
      getKey={getId}
      renderItem={renderItem}
      containerProps={{ ...listProps.containerProps, 'aria-label': label }}
      emptyState={emptyState}
      className={className}
    />
  );
}

function isPlainPress({ button, metaKey, ctrlKey, shiftKey }: MouseEvent): boolean {
  return button !== 2 && !metaKey && !ctrlKey && !shiftKey;
}
