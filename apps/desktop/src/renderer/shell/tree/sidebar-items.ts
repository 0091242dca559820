import type { ComponentType, ReactNode, RefCallback } from 'react';
import type { SidebarMenuProps } from '../SidebarMenu.tsx';

// What the navigation tree is made of. Whoever shows one says what is chosen, counted and expanded.

export interface LinkItem {
  /** Ends with ":" and the id of what the item stands for, if that has one. */
  id: string;
  title: string;
  /** A small text at the end, such as a count. */
  label?: string;
  icon: IconComponent | ReactNode;
  iconColor?: string;
  /** False for an icon with colours of its own. */
  iconColorable?: boolean;
  /** "default" marks the place that the window shows. */
  variant: 'default' | 'ghost';
  onClick?: () => void;
  expandable?: boolean;
  expanded?: boolean;
  onToggle?: () => void;
  items?: SidebarItem[];
  /** For one of many. */
  compact?: boolean;
  dataTutorial?: string;
  contextMenu?: SidebarContextMenuConfig;
  /** The user puts the items below this one in order. */
  sortable?: SortableConfig;
  /** A small mark after the title. */
  afterTitle?: ReactNode;
}

export type IconComponent = ComponentType<{ className?: string }>;
export type SidebarContextMenuConfig = SidebarMenuProps;

export interface SortableConfig {
  /** Gets the ids of what the items stand for. */
  onReorder: (ids: string[]) => void;
}

export interface SeparatorItem {
  id: string;
  type: 'separator';
}

export type SidebarItem = LinkItem | SeparatorItem;

/** Has the keyboard reach one item of the tree at a time. */
export type GetItemProps = (itemId: string) => {
  tabIndex: number;
  'data-focused': boolean;
  ref: RefCallback<HTMLElement>;
};

export function isSeparatorItem(item: SidebarItem): item is SeparatorItem {
  return 'type' in item && item.type === 'separator';
}
