import { lazy } from 'react';

// The window's start does not pay for the diff renderer. It is loaded when the first diff appears.

export const ShikiDiffViewer = lazy(async () => {
  const { ShikiDiffViewer: viewer } = await import('./diff-viewer.tsx');
  return { default: viewer };
});

export const UnifiedDiffViewer = lazy(async () => {
  const { UnifiedDiffViewer: viewer } = await import('./unified-diff-viewer.tsx');
  return { default: viewer };
});
