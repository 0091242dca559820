/** In pixels. */
export interface Size {
  width: number;
  height: number;
}

/** Reads the size from the first tag of an SVG document. */
export function parseSvgSize(svgText: string): Size | undefined {
  const width = /\swidth="(\d+(?:\.\d+)?)"/.exec(svgText)?.[1];
  const height = /\sheight="(\d+(?:\.\d+)?)"/.exec(svgText)?.[1];
  return width && height ? { width: Number(width), height: Number(height) } : undefined;
}

/** A diagram can be read from this height on. */
const READABLE_HEIGHT = 280;
/** What is wider than its column by less is scaled down, not scrolled. */
const OVERFLOW_TOLERANCE = 200;

/** Gives the size at which a diagram stands in a column, or `undefined` for its own size in the middle. */
export function fitToColumn({ width, height }: Size, columnWidth: number): Size | undefined {
  const fittedHeight = (height * columnWidth) / width;
  const isReadable = fittedHeight >= READABLE_HEIGHT;
  const scale = isReadable ? 1 : Math.min(READABLE_HEIGHT / height, 1);
  const overflow = width * scale - columnWidth;
  if (overflow > 0 && overflow < OVERFLOW_TOLERANCE) return { width: columnWidth, height: fittedHeight };
  if (isReadable && overflow <= 0) return undefined;
  return { width: width * scale, height: height * scale };
}
