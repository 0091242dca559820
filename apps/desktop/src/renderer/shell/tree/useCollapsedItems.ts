import { useState } from 'react';
import { get, KEYS, set } from '../../environment/local-storage.ts';

/** There may be many labels. */
const AT_FIRST = ['nav:labels'];

/**
 * Which items of the tree are closed. Each workspace has its own.
 *
 * @param workspaceId stays the same while the component lives
 */
export function useCollapsedItems(workspaceId: string) {
  const [collapsed, setCollapsed] = useState<ReadonlySet<string>>(() => {
    const stored: unknown = get<unknown>(KEYS.collapsedSidebarItems, AT_FIRST, workspaceId);
    return new Set(Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : AT_FIRST);
  });
  return {
    isExpanded: (itemId: string) => !collapsed.has(itemId),
    toggle(itemId: string): void {
      const next = new Set(collapsed);
      if (!next.delete(itemId)) next.add(itemId);
      setCollapsed(next);
      set(KEYS.collapsedSidebarItems, [...next], workspaceId);
    },
  };
}
