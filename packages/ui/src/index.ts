export { CHAT_LAYOUT } from './chat/layout.ts';
export { cn } from './cn.ts';
export { ShikiThemeProvider, useCodeTheme } from './context/code-theme.tsx';
export { PlatformProvider, usePlatform, type PlatformActions } from './context/platform.tsx';
export * from './overlays/classify-file.ts';
export * from './overlays/content-frame.tsx';
export * from './overlays/copy-button.tsx';
export * from './overlays/file-path-badge.tsx';
export * from './overlays/fullscreen-overlay.tsx';
export { OverlayErrorBanner, type OverlayError } from './overlays/overlay-body.tsx';
export * from './overlays/overlay-header.tsx';
export * from './overlays/overlay-mode.ts';
export {
  PREVIEW_BADGE_VARIANTS,
  PreviewHeader,
  PreviewHeaderBadge,
  type PreviewBadgeVariant,
  type PreviewHeaderBadgeProps,
  type PreviewHeaderProps,
} from './overlays/preview-header.tsx';
export * from './overlays/preview-overlay.tsx';
export * from './primitives/dropdown-menu.tsx';
export * from './primitives/floating-panel.ts';
export * from './primitives/focus-return.ts';
export * from './primitives/horizontal-scroll-fade.ts';
export * from './primitives/simple-dropdown.tsx';
export * from './primitives/tooltip.tsx';
