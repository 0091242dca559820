import { Document, Page } from 'react-pdf';
import { PDF_DOCUMENT } from './pdf-engine.ts';

interface PdfPageProps {
  file: Blob;
  number?: number;
  /** Stands there while the document is read. */
  loading?: string;
  onLoad?: (pageCount: number) => void;
  onError?: () => void;
}

/** A picture of one page. The first one gives an idea of a document. */
export default function PdfPage({
  file,
  number = 1,
  loading = PDF_DOCUMENT.loading,
  onLoad,
  onError,
}: PdfPageProps) {
  return (
    <Document
      {...PDF_DOCUMENT}
      file={file}
      loading={loading}
      error="Failed to render PDF"
      onLoadSuccess={({ numPages }) => onLoad?.(numPages)}
      onLoadError={onError}
      onSourceError={onError}
    >
      <Page
        pageNumber={number}
        width={500}
        loading={PDF_DOCUMENT.loading}
        renderTextLayer={false}
        renderAnnotationLayer={false}
        className="[&_canvas]:h-auto! [&_canvas]:max-w-full"
      />
    </Document>
  );
}
