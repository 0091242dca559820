// Character tables of East Asian fonts, fonts that every reader has, and decoders of pictures.
const URLS = import.meta.glob<string>(
  [
    '../../node_modules/pdfjs-dist/cmaps/*.bcmap',
    '../../node_modules/pdfjs-dist/standard_fonts/*.{pfb,ttf}',
    '../../node_modules/pdfjs-dist/wasm/*.wasm',
  ],
  { query: '?url', import: 'default', eager: true },
);
const urlByName = new Map(
  Object.entries(URLS).map(([path, url]) => [path.slice(path.lastIndexOf('/') + 1), url]),
);

export async function readPdfResource(name: string): Promise<Uint8Array> {
  const url = urlByName.get(name);
  const answer = url === undefined ? undefined : await fetch(url);
  if (!answer?.ok) throw new Error(`The PDF engine lacks "${name}"`);
  return new Uint8Array(await answer.arrayBuffer());
}
