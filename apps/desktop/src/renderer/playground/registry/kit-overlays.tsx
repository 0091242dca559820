import type { ComponentEntry } from './types.ts';

/** Previews that cover the window, and what floats above the page. */
export const kitOverlaysComponents: ComponentEntry[] = [];
