import type { ExpandedState, Updater } from '@tanstack/react-table';
import { useState } from 'react';

/**
 * Which rows of a tree are unfolded. Each search starts with all of them open, or it would hide what it has found, and
 * after it the tree is as it was.
 */
export function useOpenRows(search: string, areOpenAtFirst: boolean) {
  const [openRows, setOpenRows] = useState<ExpandedState>(areOpenAtFirst || {});
  const [found, setFound] = useState<{ search: string; openRows: ExpandedState }>();

  const foundRows = found?.search === search ? found.openRows : true;
  const expanded = search ? foundRows : openRows;

  function changeOpenRows(change: Updater<ExpandedState>) {
    const next = typeof change === 'function' ? change(expanded) : change;
    if (search) setFound({ search, openRows: next });
    else setOpenRows(next);
  }

  return [expanded, changeOpenRows] as const;
}
