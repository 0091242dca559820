import { clsx, type ClassValue } from 'clsx';
import { extendTailwindMerge } from 'tailwind-merge';

const merge = extendTailwindMerge({ extend: { theme: { text: ['note', 'control', 'reading'] } } });

/** Joins class names; where two set the same property, the later one wins, so callers can override. */
export function cn(...values: ClassValue[]): string {
  return merge(clsx(values));
}
