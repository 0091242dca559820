import { afterEach, expect, test, vi } from 'vitest';
import { sanitizeSvgForInline, svgToThemedDataUrl, themeSvgContent } from './svg-icon.ts';

const root = document.documentElement;
afterEach(() => root.removeAttribute('style'));

test.each([
  ['<svg><path stroke="CURRENTCOLOR"/></svg>', '<svg fill="#123"><path stroke="#123"/></svg>'],
  [
    '<?xml version="1.0"?><SVG fill-rule="evenodd"/>',
    '<?xml version="1.0"?><SVG fill-rule="evenodd" fill="#123"/>',
  ],
  ['<svg fill = "none"><svg/></svg>', '<svg fill = "none"><svg/></svg>'],
])('%s is shown as %s', (svg, themed) => {
  root.style.setProperty('--foreground', ' #123 ');
  expect(themeSvgContent(svg)).toBe(themed);
});

test('a page without a theme has a colour for icons, and their text may be in any language', async () => {
  root.style.setProperty('--foreground', ' ');
  const url = svgToThemedDataUrl('<svg><title>Žlutý 🔥</title></svg>');
  expect(url).toMatch(/^data:image\/svg\+xml;base64,/);
  expect(await (await fetch(url)).text()).toBe('<svg fill="#e3e2e5"><title>Žlutý 🔥</title></svg>');
});

test('inline markup keeps the drawing and takes the size of its container', () => {
  const svg =
    '<?xml version="1.0"?><!DOCTYPE svg><!-- Made by hand -->\n' +
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9" width="9" height=\'9\' class="hidden">' +
    '<title>Žlutý</title><rect width="5" height="4" style="fill:currentColor"/></svg>';
  expect(sanitizeSvgForInline(svg)).toBe(
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9">' +
      '<title>Žlutý</title><rect width="5" height="4" style="fill:currentColor"></rect></svg>',
  );
  expect(sanitizeSvgForInline('no drawing')).toBeUndefined();
});

test.each([
  '<script>run()</script>',
  '<scr<script></script>ipt>run()</script>',
  '<image href="x:" onerror=run()>',
  '<a href="&#106;ava&#10;script:run()"><rect width="9" height="9"/></a>',
  '<foreignObject><img src="x:" onerror="run()"></foreignObject>',
  '<style>body { display: none }</style>',
])('inline, %s does nothing', async (content) => {
  const run = vi.fn();
  Object.assign(window, { run });
  const markup = sanitizeSvgForInline(`<svg>${content}</svg>`) ?? '';
  // A page of its own runs all that a page can run.
  const frame = document.createElement('iframe');
  frame.srcdoc = `<script>run = parent.run</script><body>${markup}`;
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve));
  document.body.append(frame);
  await loaded;
  const page = frame.contentDocument!;
  page.querySelector('a')?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(run).not.toBeCalled();
  expect(getComputedStyle(page.body).display).toBe('block');
  frame.remove();
});
