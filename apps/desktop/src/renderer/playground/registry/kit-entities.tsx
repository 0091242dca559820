import type { ComponentEntry } from './types.ts';

/** Rows, lists and avatars of sessions, sources and skills. */
export const kitEntitiesComponents: ComponentEntry[] = [];
