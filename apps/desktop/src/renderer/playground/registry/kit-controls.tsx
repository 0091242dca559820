import type { ComponentEntry } from './types.ts';

/** Buttons, menus, dialogs and the small controls of headers. */
export const kitControlsComponents: ComponentEntry[] = [];
