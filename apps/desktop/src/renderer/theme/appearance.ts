import {
  DEFAULT_SHIKI_THEME,
  getShikiTheme,
  resolveTheme,
  type ShikiThemeConfig,
  type ThemeFile,
} from '@zentrove/core/themes/theme';

export type ColorMode = 'light' | 'dark';

export interface Appearance {
  /** The theme to draw: an empty record stands for the built-in one. */
  resolvedTheme: ThemeFile;
  /** Whether the window looks dark. A theme may do so in light mode. */
  isDark: boolean;
  /** What the theme's background is, if its file says so. In dark mode a theme may still have only a light one. */
  ground?: ColorMode;
  isScenic: boolean;
  /** The theme cannot show the mode that is in force, or the mode is not that of the system. */
  isMismatch: boolean;
  shikiConfig: ShikiThemeConfig;
  shikiTheme: string;
}

/** Works out how a window looks from its mode, that of the system, and the theme that is loaded. */
export function getAppearance(
  mode: ColorMode,
  systemMode: ColorMode,
  presetTheme: ThemeFile | null,
): Appearance {
  const resolvedTheme = resolveTheme(presetTheme ?? undefined);
  // Theme files are written by hand: what is no list is as good as none.
  const supportedModes = Array.isArray(resolvedTheme.supportedModes) ? resolvedTheme.supportedModes : [];
  const shikiConfig = resolvedTheme.shikiTheme ?? DEFAULT_SHIKI_THEME;
  const isScenic = resolvedTheme.mode === 'scenic' && Boolean(resolvedTheme.backgroundImage);
  const isDarkOnly = supportedModes.length === 1 && supportedModes[0] === 'dark';
  const isDark = isScenic || isDarkOnly || mode === 'dark';
  const look = isDark ? 'dark' : 'light';
  const ground = supportedModes.includes(look) ? look : supportedModes[0];
  return {
    resolvedTheme,
    isDark,
    ground,
    isScenic,
    isMismatch: (supportedModes.length > 0 && !supportedModes.includes(mode)) || mode !== systemMode,
    shikiConfig,
    shikiTheme: getShikiTheme(shikiConfig, (ground ?? look) === 'dark'),
  };
}
