import { get, KEYS, set } from '../lib/local-storage.ts';

export const THEME_MODES = ['light', 'dark', 'system'] as const;
export type ThemeMode = (typeof THEME_MODES)[number];
export const FONT_FAMILIES = ['inter', 'system'] as const;
export type FontFamily = (typeof FONT_FAMILIES)[number];

export interface ThemePreferences {
  mode: ThemeMode;
  /** The id of a preset, or "default" for the built-in colours. */
  colorTheme: string;
  font: FontFamily;
}

interface StoredTheme extends ThemePreferences {
  /** A colour theme counts only once the user has chosen one; until then the app's configuration decides. */
  isUserOverride?: boolean;
}

/** Gives what a record from the storage or from another window says, as far as this version knows it. */
export function readPreferences(value: unknown): Partial<ThemePreferences> {
  const { mode, colorTheme, font } = Object(value) as Record<string, unknown>;
  return {
    mode: THEME_MODES.find((known) => known === mode),
    colorTheme: typeof colorTheme === 'string' && colorTheme !== '' ? colorTheme : undefined,
    font: FONT_FAMILIES.find((known) => known === font),
  };
}

export function readStoredPreferences(): Partial<ThemePreferences> {
  const { colorTheme, ...preferences } = readPreferences(get<unknown>(KEYS.theme, null));
  return hasChosenColorTheme() ? { ...preferences, colorTheme } : preferences;
}

export function storePreferences(
  preferences: ThemePreferences,
  isUserOverride = hasChosenColorTheme(),
): void {
  const stored: StoredTheme = { ...preferences, ...(isUserOverride && { isUserOverride }) };
  set(KEYS.theme, stored);
}

export function hasChosenColorTheme(): boolean {
  return Object(get<unknown>(KEYS.theme, null)).isUserOverride === true;
}
