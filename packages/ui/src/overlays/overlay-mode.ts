import { useSyncExternalStore } from 'react';

export const OVERLAY_LAYOUT = {
  /** The window width from which overlays are panels. No window is that wide: they cover the window. */
  modalBreakpoint: 99_999,
  modalMaxWidth: 1100,
  modalMaxHeightPercent: 85,
  modalBackdropClass: 'bg-black/50',
};

export function useOverlayMode(): 'modal' | 'fullscreen' {
  return useSyncExternalStore(subscribeToSize, getMode, () => 'fullscreen');
}

function subscribeToSize(onChange: () => void) {
  window.addEventListener('resize', onChange);
  return () => window.removeEventListener('resize', onChange);
}

function getMode() {
  return window.innerWidth >= OVERLAY_LAYOUT.modalBreakpoint ? 'modal' : 'fullscreen';
}
