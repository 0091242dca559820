import { Suspense, lazy, useEffect, useState } from 'react';
import { getLinkBridge } from './link-calls.ts';
import { LinksFromFolder } from './LinksFromFolder.tsx';
import { useLinkInterceptor } from './useLinkInterceptor.ts';

const FilePreviewRenderer = lazy(async () => ({
  default: (await import('./FilePreviewRenderer.tsx')).FilePreviewRenderer,
}));

export type Links = Pick<ReturnType<typeof useLinkInterceptor>, 'handleOpenFile' | 'handleOpenUrl'>;

/** Shows a file that the user has opened from a conversation. */
export function OpenedFile({ onReady }: { onReady: (links: Links) => void }) {
  const [bridge] = useState(getLinkBridge);
  const { previewState, handleOpenFile, handleOpenUrl, ...preview } = useLinkInterceptor(bridge);
  useEffect(() => onReady({ handleOpenFile, handleOpenUrl }), [onReady, handleOpenFile, handleOpenUrl]);
  return (
    previewState && (
      <Suspense>
        <LinksFromFolder folder={previewState.filePath.replace(/[\\/][^\\/]*$/, '')}>
          <FilePreviewRenderer
            state={previewState}
            onClose={preview.closePreview}
            loadDataUrl={preview.readFileDataUrl}
            loadPdfData={preview.readFileBinary}
          />
        </LinksFromFolder>
      </Suspense>
    )
  );
}
