import { useRef, useState } from 'react';
import { findPosition } from './range-group.ts';

/**
 * The row from which the keys of a list lead on: the one that they have reached, or the selected one when another is selected.
 * When it goes, its neighbour takes its place, and there is no `activeId`.
 */
export function useActiveRow(rows: readonly { id: string }[], selectedId: string | null) {
  const [activeId, setActiveId] = useState(selectedId);
  const [followedId, setFollowedId] = useState(selectedId);
  if (followedId !== selectedId) {
    setFollowedId(selectedId);
    if (rows.some(({ id }) => id === selectedId)) setActiveId(selectedId);
  }

  const lastIndex = useRef(0);
  const position =
    rows[lastIndex.current]?.id === activeId ? lastIndex.current : findPosition(rows, activeId);
  const activeIndex = position < 0 ? Math.max(0, Math.min(lastIndex.current, rows.length - 1)) : position;
  lastIndex.current = activeIndex;
  return { activeIndex, activeId: position < 0 ? undefined : rows[position]?.id, setActiveId };
}
