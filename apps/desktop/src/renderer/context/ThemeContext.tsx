import { useLayoutEffect, useSyncExternalStore, type ReactNode } from 'react';

const darkSystem = window.matchMedia('(prefers-color-scheme: dark)');

/** Gives the document the light or the dark palette, as the system is set. */
export function ThemeProvider({ children }: { children: ReactNode }) {
  const isDark = useSyncExternalStore(watchSystem, () => darkSystem.matches);
  useLayoutEffect(() => {
    document.documentElement.classList.toggle('dark', isDark);
    document.documentElement.classList.toggle('light', !isDark);
  }, [isDark]);
  return children;
}

function watchSystem(onChange: () => void) {
  darkSystem.addEventListener('change', onChange);
  return () => darkSystem.removeEventListener('change', onChange);
}
