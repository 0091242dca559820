import type { ThemeFile } from '@zentrove/core/themes/theme';
import { useCallback, useEffect, useState } from 'react';
import type { WindowBridgeApi } from '#contract';
import { rendererLog } from '../environment/logger.ts';
import { useNewestAnswer } from '../environment/useNewestAnswer.ts';
import { toast } from '../kit/toasts/toast.ts';
import type { ColorMode } from './appearance.ts';
import { BUILT_IN_THEME } from './theme-preferences.ts';

// What the host knows of the theme. Without its answer the window looks as it did.

/** A page without a host has no bridge, or one with few members. */
export const getBridge = (): Partial<WindowBridgeApi> => window.windowBridge ?? {};
export const ignoreFailure = () => {};

/** The media query answers at once, the host is right on every system. */
export function useSystemPreference(): ColorMode {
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
    const unsubscribe = getBridge().onSystemThemeChange?.(show);
    const isNewest = startRequest();
    getBridge()
      .getSystemTheme?.()
      .then((dark) => isNewest() && setIsDark(dark), ignoreFailure);
    return () => {
      darkSystem.removeEventListener('change', showChange);
      unsubscribe?.();
    };
  }, [darkSystem, startRequest]);

  return isDark ? 'dark' : 'light';
}

/** The colour theme that a workspace has instead of the app's, or null. */
export function useWorkspaceColorTheme(workspaceId: string | null) {
  const [colorTheme, show] = useState<string | null>(null);
  const startRequest = useNewestAnswer();

  useEffect(() => {
    const isNewest = startRequest();
    const load = async () =>
      workspaceId === null ? null : ((await getBridge().getWorkspaceColorTheme?.(workspaceId)) ?? null);
    load().then(
      (answer) => isNewest() && show(answer),
      () => isNewest() && show(null),
    );
    return getBridge().onWorkspaceThemeChange?.((change) => {
      if (change.workspaceId !== workspaceId) return;
      startRequest();
      show(change.themeId);
    });
  }, [workspaceId, startRequest]);

  const setColorTheme = useCallback(
    (themeId: string | null) => {
      if (workspaceId === null) return;
      startRequest();
      show(themeId);
      getBridge()
        .setWorkspaceColorTheme?.(workspaceId, themeId)
        .catch((error: unknown) => {
          rendererLog.error('Failed to save the theme of a workspace:', error);
          toast.error("Failed to save the workspace's theme");
        });
      getBridge().broadcastWorkspaceThemeChange?.(workspaceId, themeId).catch(ignoreFailure);
    },
    [workspaceId, startRequest],
  );

  return [colorTheme, setColorTheme] as const;
}

/** The preset of a colour theme. Until it has come, the last one stays. */
export function usePresetTheme(colorTheme: string): ThemeFile | null {
  const [theme, setTheme] = useState<ThemeFile | null>(null);
  const startRequest = useNewestAnswer();
  const isBuiltIn = colorTheme === BUILT_IN_THEME;

  useEffect(() => {
    const isNewest = startRequest();
    const load = async () => (isBuiltIn ? null : await getBridge().loadPresetTheme?.(colorTheme));
    load().then(
      (preset) => isNewest() && setTheme(preset?.theme ?? null),
      () => isNewest() && setTheme(null),
    );
  }, [colorTheme, isBuiltIn, startRequest]);

  return isBuiltIn ? null : theme;
}
