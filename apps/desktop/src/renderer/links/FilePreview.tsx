import {
  CodePreviewOverlay,
  DocumentFormattedMarkdownOverlay,
  ImagePreviewOverlay,
  isPlanFilePath,
  JSONPreviewOverlay,
  PDFPreviewOverlay,
  usePlatform,
} from '@zentrove/ui';
import type { FilePreviewState } from './useLinkInterceptor.ts';

interface FilePreviewProps {
  state: FilePreviewState | null;
  onClose: () => void;
  loadDataUrl: (path: string) => Promise<string>;
  loadPdfData: (path: string) => Promise<Uint8Array>;
}

/** Shows a file over the whole window, in the way that suits its kind. */
export function FilePreview({ state, onClose, loadDataUrl, loadPdfData }: FilePreviewProps) {
  const { onOpenUrl, onOpenFile } = usePlatform();
  if (!state) return null;
  const overlay = { isOpen: true, onClose, filePath: state.filePath };
  switch (state.type) {
    case 'image':
      return <ImagePreviewOverlay {...overlay} loadDataUrl={loadDataUrl} />;
    case 'pdf':
      return <PDFPreviewOverlay {...overlay} loadPdfData={loadPdfData} />;
    case 'code':
      return <CodePreviewOverlay {...overlay} {...state} />;
    case 'text':
      return <CodePreviewOverlay {...overlay} {...state} language="plaintext" />;
    case 'markdown':
      return (
        <DocumentFormattedMarkdownOverlay
          {...overlay}
          content={state.content}
          error={state.error}
          errorLabel="Read Failed"
          variant={isPlanFilePath(state.filePath) ? 'plan' : 'response'}
          onOpenUrl={onOpenUrl}
          onOpenFile={onOpenFile}
        />
      );
    case 'json': {
      const json = parse(state.content);
      if (!json) return <CodePreviewOverlay {...overlay} {...state} language="json" />;
      const title = state.filePath.split('/').at(-1) || 'JSON';
      return (
        <JSONPreviewOverlay
          {...overlay}
          {...json}
          title={title}
          error={state.error}
          errorLabel="Read Failed"
        />
      );
    }
  }
}

/** Gives nothing for a text that is no JSON. An empty file has no data. */
function parse(text: string): { data: unknown } | undefined {
  if (text === '') return { data: undefined };
  try {
    return { data: JSON.parse(text) };
  } catch {
    return undefined;
  }
}
