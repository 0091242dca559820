import { PlatformProvider, ShikiThemeProvider, type PlatformActions } from '@zentrove/ui';
import { lazy, Suspense, useState, type ReactNode } from 'react';
import { useTheme } from '../theme/useTheme.ts';
import { getLinkBridge } from './link-calls.ts';
import { useLinkInterceptor } from './useLinkInterceptor.ts';

const FilePreview = lazy(async () => ({ default: (await import('./FilePreview.tsx')).FilePreview }));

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
  }));

  return (
    <PlatformProvider actions={actions}>
      <ShikiThemeProvider shikiTheme={shikiTheme}>
        {children}
        {links.previewState && (
          <Suspense>
            <FilePreview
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
