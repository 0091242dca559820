import { clsx, type ClassValue } from 'clsx';
import { createTailwindMerge } from 'tailwind-merge';
import { classGroups } from './class-groups.ts';

const merge = createTailwindMerge(classGroups);

/** Joins class names; where two set the same property, the later one wins, so callers can override. */
export function cn(...values: ClassValue[]): string {
  return merge(clsx(values));
}
