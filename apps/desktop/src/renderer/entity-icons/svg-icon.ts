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

/** What makes a style load a file: every address but that of a part of the drawing, however it is written. */
const LOADING_STYLE = /\\|(?:url|src|image(?:-set)?)\((?!\s*["']?#)/i;

let cleanedDrawings = 0;

/**
 * Gives markup that takes the size of its container, or nothing when there is no drawing. It runs and loads nothing, and
 * has nothing that the page looks for. What its styles may still move about, the frame around it must clip.
 */
export function sanitizeSvgForInline(svg: string): string | undefined {
  const root = DOMPurify.sanitize(svg, {
    USE_PROFILES: { svg: true, svgFilters: true },
    FORBID_TAGS: ['a', 'feimage', 'image', 'style', 'title'],
    FORBID_ATTR: ['class', 'tabindex'],
    ALLOW_ARIA_ATTR: false,
    ALLOW_DATA_ATTR: false,
    RETURN_DOM_FRAGMENT: true,
  })?.querySelector('svg');
  if (!root) return undefined;

  for (const element of [root, ...root.querySelectorAll('*')]) {
    for (const { name, value } of [...element.attributes]) {
      if (LOADING_STYLE.test(value)) element.removeAttribute(name);
    }
  }
  fitContainer(root);

  // Many drawings name their parts alike, and the page would take the first of that name for all.
  cleanedDrawings += 1;
  return root.outerHTML.replaceAll(
    / id="| (?:xlink:)?href="#|url\(\s*(?:&quot;|')?#/gi,
    `$&drawing-${cleanedDrawings}-`,
  );
}

function fitContainer(root: SVGSVGElement): void {
  const size = ['width', 'height'].map((name) => Number(root.getAttribute(name)?.replace('px', '')));
  if (!root.hasAttribute('viewBox') && size.every((length) => length > 0)) {
    root.setAttribute('viewBox', `0 0 ${size.join(' ')}`);
  }
  for (const name of ['width', 'height']) {
    root.removeAttribute(name);
    root.style.removeProperty(name);
  }
}
