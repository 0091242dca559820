import {
  DEFAULT_SHIKI_THEME,
  getShikiTheme,
  resolveTheme,
  type ShikiThemeConfig,
  type ThemeFile,
} from '@zentrove/shared/config/theme';

export type ColorMode = 'light' | 'dark';

export interface Appearance {
  /** The theme to draw: an empty record stands for the built-in one. */
  resolvedTheme: ThemeFile;
  /** Whether the window looks dark. A theme may do so in light mode. */
  isDark: boolean;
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
  const { supportedModes = [], shikiTheme: shikiConfig = DEFAULT_SHIKI_THEME } = resolvedTheme;
  const isScenic = resolvedTheme.mode === 'scenic' && Boolean(resolvedTheme.backgroundImage);
  const isDarkOnly = supportedModes.length === 1 && supportedModes[0] === 'dark';
  const isDark = isScenic || isDarkOnly || mode === 'dark';
  const cannotShow = (wanted: ColorMode) => supportedModes.length > 0 && !supportedModes.includes(wanted);
  // Code is coloured for the background that the theme really has.
  const isCodeDark = cannotShow(isDark ? 'dark' : 'light') ? supportedModes[0] === 'dark' : isDark;
  return {
    resolvedTheme,
    isDark,
    isScenic,
    isMismatch: cannotShow(mode) || mode !== systemMode,
    shikiConfig,
    shikiTheme: getShikiTheme(shikiConfig, isCodeDark),
  };
}
