import type { ComponentEntry } from './types.ts';

/** Fields, lists to choose from, tabs, tables and panels. */
export const kitFormsComponents: ComponentEntry[] = [];
