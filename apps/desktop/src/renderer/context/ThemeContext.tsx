import type { ThemeFile } from '@zentrove/shared/config/theme';
import {
  createContext,
  use,
  useCallback,
  useEffect,
  useLayoutEffect,
  useMemo,
  useState,
  type ReactNode,
} from 'react';
import type { WindowBridgeApi } from '#contract';
import { useNewestAnswer } from '../hooks/useNewestAnswer.ts';
import { getAppearance, type Appearance, type ColorMode } from './appearance.ts';
import { showAppearance, showBuiltInColors, showColors, showThemeName } from './theme-document.ts';
import {
  hasChosenColorTheme,
  readPreferences,
  readStoredPreferences,
  storePreferences,
  type FontFamily,
  type ThemeMode,
  type ThemePreferences,
} from './theme-preferences.ts';

export interface ThemeContextType extends ThemePreferences, Omit<Appearance, 'isMismatch'> {
  setMode: (mode: ThemeMode) => void;
  setColorTheme: (colorTheme: string) => void;
  setFont: (font: FontFamily) => void;
  activeWorkspaceId: string | null;
  /** Null when the workspace shows the theme of the app. */
  workspaceColorTheme: string | null;
  setWorkspaceColorTheme: (colorTheme: string | null) => void;
  resolvedMode: ColorMode;
  systemPreference: ColorMode;
  effectiveColorTheme: string;
  /** Shown while the user looks at a choice. Never stored, never sent. */
  previewColorTheme: string | null;
  setPreviewColorTheme: (colorTheme: string | null) => void;
  presetTheme: ThemeFile | null;
}

const ThemeContext = createContext<ThemeContextType | null>(null);

export function useTheme(): ThemeContextType {
  const context = use(ThemeContext);
  if (!context) throw new Error('useTheme must be used within a ThemeProvider');
  return context;
}

interface ThemeProviderProps {
  children: ReactNode;
  defaultMode?: ThemeMode;
  defaultColorTheme?: string;
  defaultFont?: FontFamily;
  activeWorkspaceId?: string | null;
}

/** A page without a host has no bridge, or one with few members. */
const bridge = (): Partial<WindowBridgeApi> => window.windowBridge ?? {};
const ignoreFailure = () => {};

/** Holds how the window looks, shows it in the document, and keeps all windows in step. */
export function ThemeProvider({
  children,
  defaultMode = 'system',
  defaultColorTheme = 'default',
  defaultFont = 'system',
  activeWorkspaceId = null,
}: ThemeProviderProps) {
  const [preferences, setPreferences] = useState<ThemePreferences>(() => {
    const {
      mode = defaultMode,
      colorTheme = defaultColorTheme,
      font = defaultFont,
    } = readStoredPreferences();
    return { mode, colorTheme, font };
  });
  const [previewColorTheme, setPreviewColorTheme] = useState<string | null>(null);
  const [workspaceColorTheme, showWorkspaceColorTheme] = useState<string | null>(null);
  const [presetTheme, setPresetTheme] = useState<ThemeFile | null>(null);
  const systemPreference = useSystemPreference();
  const startColorThemeRequest = useNewestAnswer();
  const startWorkspaceRequest = useNewestAnswer();
  const startPresetRequest = useNewestAnswer();

  useEffect(() => {
    if (hasChosenColorTheme()) return;
    const isNewest = startColorThemeRequest();
    bridge()
      .getColorTheme?.()
      .then((colorTheme) => {
        if (colorTheme && colorTheme !== 'default' && isNewest()) {
          setPreferences((current) => ({ ...current, colorTheme }));
        }
      }, ignoreFailure);
  }, [startColorThemeRequest]);

  useEffect(() => {
    const isNewest = startWorkspaceRequest();
    const show = (colorTheme: string | null) => isNewest() && showWorkspaceColorTheme(colorTheme);
    const answer =
      activeWorkspaceId === null ? undefined : bridge().getWorkspaceColorTheme?.(activeWorkspaceId);
    if (answer) answer.then(show, () => show(null));
    else show(null);
    return bridge().onWorkspaceThemeChange?.(({ workspaceId, themeId }) => {
      if (workspaceId !== activeWorkspaceId) return;
      startWorkspaceRequest();
      showWorkspaceColorTheme(themeId);
    });
  }, [activeWorkspaceId, startWorkspaceRequest]);

  useEffect(
    () =>
      bridge().onThemePreferencesChange?.((received) => {
        const {
          mode = defaultMode,
          colorTheme = defaultColorTheme,
          font = defaultFont,
        } = readPreferences(received);
        startColorThemeRequest();
        setPreferences({ mode, colorTheme, font });
        storePreferences({ mode, colorTheme, font }, true);
      }),
    [defaultMode, defaultColorTheme, defaultFont, startColorThemeRequest],
  );

  const { mode, colorTheme, font } = preferences;
  const resolvedMode = mode === 'system' ? systemPreference : mode;
  const effectiveColorTheme = previewColorTheme ?? workspaceColorTheme ?? colorTheme;
  const isBuiltIn = effectiveColorTheme === '' || effectiveColorTheme === 'default';

  useEffect(() => {
    const isNewest = startPresetRequest();
    const show = (theme: ThemeFile | null) => isNewest() && setPresetTheme(theme);
    const answer = isBuiltIn ? undefined : bridge().loadPresetTheme?.(effectiveColorTheme);
    if (answer)
      answer.then(
        (preset) => show(preset?.theme ?? null),
        () => show(null),
      );
    else show(null);
  }, [effectiveColorTheme, isBuiltIn, startPresetRequest]);

  const appearance = useMemo(
    () => getAppearance(resolvedMode, systemPreference, isBuiltIn ? null : presetTheme),
    [resolvedMode, systemPreference, isBuiltIn, presetTheme],
  );

  useLayoutEffect(() => showThemeName(effectiveColorTheme, font), [effectiveColorTheme, font]);
  useLayoutEffect(() => showAppearance(appearance), [appearance]);
  useLayoutEffect(() => {
    if (isBuiltIn) showBuiltInColors();
    // Until the new theme has come, the colours of the last one stay.
    else if (presetTheme) showColors(appearance);
  }, [isBuiltIn, presetTheme, appearance]);

  const change = useCallback(
    (changes: Partial<ThemePreferences>) => {
      const next = { ...preferences, ...changes };
      setPreferences(next);
      storePreferences(next, changes.colorTheme === undefined ? undefined : true);
      bridge().broadcastThemePreferences?.(next).catch(ignoreFailure);
    },
    [preferences],
  );

  const setWorkspaceColorTheme = useCallback(
    (themeId: string | null) => {
      if (activeWorkspaceId === null) return;
      startWorkspaceRequest();
      showWorkspaceColorTheme(themeId);
      bridge().setWorkspaceColorTheme?.(activeWorkspaceId, themeId).catch(ignoreFailure);
      bridge().broadcastWorkspaceThemeChange?.(activeWorkspaceId, themeId).catch(ignoreFailure);
    },
    [activeWorkspaceId, startWorkspaceRequest],
  );

  const value = useMemo<ThemeContextType>(
    () => ({
      ...preferences,
      ...appearance,
      setMode: (nextMode) => change({ mode: nextMode }),
      setColorTheme: (nextTheme) => {
        startColorThemeRequest();
        change({ colorTheme: nextTheme });
      },
      setFont: (nextFont) => change({ font: nextFont }),
      activeWorkspaceId,
      workspaceColorTheme,
      setWorkspaceColorTheme,
      resolvedMode,
      systemPreference,
      effectiveColorTheme,
      previewColorTheme,
      setPreviewColorTheme,
      presetTheme,
    }),
    [
      preferences,
      appearance,
      change,
      startColorThemeRequest,
      activeWorkspaceId,
      workspaceColorTheme,
      setWorkspaceColorTheme,
      resolvedMode,
      systemPreference,
      effectiveColorTheme,
      previewColorTheme,
      presetTheme,
    ],
  );
  return <ThemeContext value={value}>{children}</ThemeContext>;
}

/** The media query answers at once, the host is right on every system. */
function useSystemPreference(): ColorMode {
  const [darkSystem] = useState(() => window.matchMedia('(prefers-color-scheme: dark)'));
  const [isDark, setIsDark] = useState(darkSystem.matches);
  const startRequest = useNewestAnswer();

  useEffect(() => {
    const show = (dark: boolean) => {
      startRequest();
      setIsDark(dark);
    };
    const showChange = (event: MediaQueryListEvent) => show(event.matches);
    darkSystem.addEventListener('change', showChange);
    const unsubscribe = bridge().onSystemThemeChange?.(show);
    const isNewest = startRequest();
    bridge()
      .getSystemTheme?.()
      .then((dark) => isNewest() && setIsDark(dark), ignoreFailure);
    return () => {
      darkSystem.removeEventListener('change', showChange);
      unsubscribe?.();
    };
  }, [darkSystem, startRequest]);

  return isDark ? 'dark' : 'light';
}
