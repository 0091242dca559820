import workerUrl from 'pdfjs-dist/build/pdf.worker.min.mjs?url';
import type { DocumentProps } from 'react-pdf';
import { pdfjs } from 'react-pdf';

pdfjs.GlobalWorkerOptions.workerSrc = workerUrl;

/** Few documents need more than the engine, so the list of what there is comes with the first that does. */
async function readResource(name: string): Promise<Uint8Array> {
  const { readPdfResource } = await import('./pdf-resources.ts');
  return readPdfResource(name);
}

class FileFactory {
  fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    return readResource(filename);
  }
}

class CMapFactory {
  async fetch({ name }: { name: string }) {
    return { cMapData: await readResource(`${name}.bcmap`), isCompressed: true };
  }
}

/** How every document is opened. */
export const PDF_DOCUMENT = {
  options: {
    CMapReaderFactory: CMapFactory,
    StandardFontDataFactory: FileFactory,
    WasmFactory: FileFactory,
    useWorkerFetch: false,
    // A document is not turned into code.
    isEvalSupported: false,
  },
  loading: 'Rendering...',
  // Otherwise the browser would ask for the password, in a window of its own.
  onPassword: () => {
    throw new Error('The document is protected by a password');
  },
} satisfies DocumentProps;
