import type { ComponentEntry } from './types.ts';

/** The product’s marks and the icons of settings, connections and entities. */
export const kitIconsComponents: ComponentEntry[] = [];
