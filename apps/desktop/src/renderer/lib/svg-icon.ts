import DOMPurify from 'dompurify';

// An SVG file is shown as an image, with the theme's foreground written into it. One that is drawn in the current text
// colour may also stand in the page itself, where it follows the text around it.

export function getForegroundColor(): string {
  return getComputedStyle(document.documentElement).getPropertyValue('--foreground').trim() || '#e3e2e5';
}

export function themeSvgContent(svg: string): string {
  const color = getForegroundColor();
  return svg
    .replaceAll(/currentColor/gi, () => color)
    .replace(/(<svg\b[^>]*?)(\/?>)/i, (tag, start, end) =>
      /\sfill\s*=/i.test(start) ? tag : `${start} fill="${color}"${end}`,
    );
}

export function svgToThemedDataUrl(svg: string): string {
  return svgToDataUrl(themeSvgContent(svg));
}

export function svgToDataUrl(svg: string): string {
  // `btoa` takes one byte for each character.
  const bytes = Array.from(new TextEncoder().encode(svg), (byte) => String.fromCharCode(byte));
  return `data:image/svg+xml;base64,${btoa(bytes.join(''))}`;
}

/** Gives markup that runs no script and takes the size of its container, or nothing when there is no drawing. */
export function sanitizeSvgForInline(svg: string): string | undefined {
  const root = DOMPurify.sanitize(svg, {
    USE_PROFILES: { svg: true, svgFilters: true },
    // Both would reach beyond the drawing: a style sheet changes the page, and the page's classes change the drawing.
    FORBID_TAGS: ['style'],
    FORBID_ATTR: ['class'],
    RETURN_DOM_FRAGMENT: true,
  })?.querySelector('svg');
  root?.removeAttribute('width');
  root?.removeAttribute('height');
  return root?.outerHTML;
}
