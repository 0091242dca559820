import 'react-pdf/dist/Page/AnnotationLayer.css';
import 'react-pdf/dist/Page/TextLayer.css';
import { useState } from 'react';
import { Document, Page, type DocumentProps } from 'react-pdf';
import { useOpenLink } from '../markdown/use-open-link.ts';
import { useIsNear } from '../viewers/use-is-near.ts';
import { PDF_DOCUMENT } from './pdf-engine.ts';

interface PageSize {
  width: number;
  height: number;
}

/** All pages of a document, one below the other. Those that are far away are empty paper, with their text while it is selected. */
export default function PdfPages({ file, onError }: { file: Blob; onError: (error: Error) => void }) {
  const [pages, setPages] = useState<{ count: number; firstSize: PageSize }>();
  const openLink = useOpenLink({});

  const readPages: DocumentProps['onLoadSuccess'] = async (pdf) => {
    const { width, height } = (await pdf.getPage(1)).getViewport({ scale: 1 });
    setPages({ count: pdf.numPages, firstSize: { width, height } });
  };

  return (
    <div onClick={openLink} onAuxClick={openLink} className="mx-auto w-fit px-6 select-text">
      <Document
        {...PDF_DOCUMENT}
        file={file}
        error=""
        onLoadSuccess={readPages}
        onLoadError={onError}
        onSourceError={onError}
        className="flex flex-col items-center gap-4 text-[13px] text-muted-foreground"
      >
        {pages &&
          Array.from({ length: pages.count }, (_, index) => (
            <PdfPage key={index} number={index + 1} expectedSize={pages.firstSize} />
          ))}
      </Document>
    </div>
  );
}

function PdfPage({ number, expectedSize }: { number: number; expectedSize: PageSize }) {
  const [size, setSize] = useState(expectedSize);
  const { watch, isNear, isFar } = useIsNear(number === 1);
  return (
    <div
      ref={watch}
      role="group"
      aria-label={`Page ${number}`}
      style={{ width: size.width, height: size.height }}
      className="pdf-page shrink-0 overflow-hidden bg-white shadow-modal-small"
    >
      {isNear && (
        <Page
          pageNumber={number}
          loading=""
          renderMode={isFar ? 'none' : 'canvas'}
          onLoadSuccess={({ width, height }) => setSize({ width, height })}
        />
      )}
    </div>
  );
}
