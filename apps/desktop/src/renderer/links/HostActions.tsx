import { PlatformProvider, ShikiThemeProvider, type PlatformActions } from '@zentrove/ui';
import { lazy, Suspense, useState, type ReactNode } from 'react';
import { useTheme } from '../theme/useTheme.ts';
import { getLinkBridge, showWindowButtons } from './link-calls.ts';
import { useLinkInterceptor } from './useLinkInterceptor.ts';

const FilePreviewRenderer = lazy(async () => ({
  default: (await import('./FilePreviewRenderer.tsx')).FilePreviewRenderer,
}));

/** Lets what shows a conversation reach files, links and the code theme, and shows the files that are opened from it. */
export function HostActions({ children }: { children: ReactNode }) {
  const { shikiTheme } = useTheme();
  const [bridge] = useState(getLinkBridge);
  const links = useLinkInterceptor(bridge);
  const [actions] = useState((): PlatformActions => ({
    onOpenFile: (path) => void links.handleOpenFile(path),
    onOpenUrl: links.handleOpenUrl,
    onOpenFileExternal: links.openFileExternal,
    onReadFile: bridge.readFile,
    onReadFileBinary: bridge.readFileBinary,
    onReadFileDataUrl: bridge.readFileDataUrl,
    onRevealInFinder: (path) => void bridge.showInFolder(path),
    onSetTrafficLightsVisible: showWindowButtons,
  }));

  return (
    <PlatformProvider actions={actions}>
      <ShikiThemeProvider shikiTheme={shikiTheme}>
        {children}
        {links.previewState && (
          <Suspense>
            <FilePreviewRenderer
              state={links.previewState}
              onClose={links.closePreview}
              loadDataUrl={links.readFileDataUrl}
              loadPdfData={links.readFileBinary}
            />
          </Suspense>
        )}
      </ShikiThemeProvider>
    </PlatformProvider>
  );
}
