import { registerFencedBlock } from './fences/fenced-blocks.ts';

// The fenced blocks that are more than code: a tag, and where its block lies.

registerFencedBlock('diff', async () => (await import('./code/diff-block.tsx')).loadDiffBlock());
registerFencedBlock('json', async () => (await import('./code/json-block.tsx')).MarkdownJsonBlock);
registerFencedBlock(
  'datatable',
  async () => (await import('./data/datatable-block.tsx')).MarkdownDatatableBlock,
);
registerFencedBlock(
  'spreadsheet',
  async () => (await import('./data/spreadsheet-block.tsx')).MarkdownSpreadsheetBlock,
);
registerFencedBlock('chart', async () => (await import('./charts/chart-block.tsx')).MarkdownChartBlock);
registerFencedBlock('qr', async () => (await import('./charts/qr-block.tsx')).MarkdownQrBlock);
registerFencedBlock(
  'mermaid',
  async () => (await import('./diagrams/mermaid-block.tsx')).MarkdownMermaidBlock,
);
registerFencedBlock(
  'html-preview',
  async () => (await import('./previews/html-block.tsx')).MarkdownHtmlBlock,
);
registerFencedBlock('pdf-preview', async () => (await import('./previews/pdf-block.tsx')).MarkdownPdfBlock);
registerFencedBlock(
  'image-preview',
  async () => (await import('./previews/image-block.tsx')).MarkdownImageBlock,
);
