import { Document, Page } from 'react-pdf';
import { PDF_DOCUMENT } from './pdf-engine.ts';

/** Gives an idea of a document. */
export default function PdfFirstPage({ file, onError }: { file: Blob; onError: () => void }) {
  return (
    <Document {...PDF_DOCUMENT} file={file} error="" onLoadError={onError} onSourceError={onError}>
      <Page
        pageNumber={1}
        width={500}
        loading={PDF_DOCUMENT.loading}
        renderTextLayer={false}
        renderAnnotationLayer={false}
        className="[&_canvas]:h-auto! [&_canvas]:max-w-full"
      />
    </Document>
  );
}
