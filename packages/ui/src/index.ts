export { CHAT_LAYOUT } from './chat/layout.ts';
export { cn } from './cn.ts';
export { ShikiThemeProvider, useCodeTheme } from './context/code-theme.tsx';
export { PlatformProvider, usePlatform, type PlatformActions } from './context/platform.tsx';
export * from './primitives/dropdown-menu.tsx';
export * from './primitives/tooltip.tsx';
