export const COLOR_KEYS = ['background', 'foreground', 'accent', 'info', 'success', 'destructive'] as const;
export const SURFACE_KEYS = ['paper', 'navigator', 'input', 'popover', 'popoverSolid'] as const;
export const ALL_COLOR_KEYS = [...COLOR_KEYS, ...SURFACE_KEYS] as const;

/** Any CSS colours. Only hex values also give the "-rgb" properties. */
export type ThemeOverrides = Partial<Record<(typeof ALL_COLOR_KEYS)[number], string>>;
