import { cn } from '../cn.ts';
import type { SortDirection } from './arrange-rows.ts';

/** Shows the direction of a sorted column, or that a column can be sorted. */
export function SortIcon({ direction }: { direction?: SortDirection }) {
  return (
    <svg
      aria-hidden
      viewBox="0 0 8 10"
      fill="currentColor"
      className={cn('h-2.5 w-2 shrink-0', direction ? 'opacity-60' : 'opacity-20')}
    >
      {direction ? (
        <path d={direction === 'asc' ? 'M4 2.5 8 7.5H0z' : 'M4 7.5 0 2.5h8z'} />
      ) : (
        <path d="M4 0.5 6.5 4h-5zM4 9.5 1.5 6h5z" />
      )}
    </svg>
  );
}
