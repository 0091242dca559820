import { entityIconComponents } from './kit-entity-icons.tsx';
import { entityListComponents } from './kit-entity-lists.tsx';
import type { ComponentEntry } from './types.ts';

/** Rows, lists and avatars of sessions, sources and skills. */
export const kitEntitiesComponents: ComponentEntry[] = [...entityIconComponents, ...entityListComponents];
