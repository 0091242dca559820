import type { ReactNode } from 'react';

/** A component and the states in which the playground shows it. */
export interface ComponentEntry {
  name: string;
  variants: { name: string; preview: () => ReactNode }[];
}
