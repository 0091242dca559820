import type { ReactNode } from 'react';

/** Marks each place where a text has the query, in whatever case. */
export function highlightMatch(text: string, query: string): ReactNode {
  if (!query.trim()) return text;
  const pattern = new RegExp(`(${query.replaceAll(/[.*+?^${}()|[\]\\]/g, String.raw`\$&`)})`, 'giu');
  // What the group has caught stands at every second place.
  return text.split(pattern).map((part, index) =>
    index % 2 === 1 ? (
      <mark key={index} className="rounded-[2px] bg-info/25 text-inherit">
        {part}
      </mark>
    ) : (
      part
    ),
  );
}
