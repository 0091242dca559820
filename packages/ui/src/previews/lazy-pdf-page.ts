import { lazy } from 'react';

/** The engine is loaded when the first document appears. */
export const PdfPage = lazy(() => import('./pdf-page.tsx'));
