// @ts-check
import sharp from 'sharp';
import * as simpleIcons from 'simple-icons';

/**
 * Signs of our own for what `simple-icons` lacks. They are drawn as lines.
 * @typedef {Record<string, { hex: string, path: string }>} Signs
 */

/**
 * Puts a sign on a tile of the brand's colour, so that it shows on light and on dark ground.
 * @param {string} name
 * @param {Signs} ownSigns
 * @param {{ size: number, cornerRadius: number }} tile
 */
export function drawIcon(name, ownSigns, { size, cornerRadius }) {
  const { hex, path } = ownSigns[name] ?? findSimpleIcon(name);
  const ink = isLight(hex) ? '#111' : '#fff';
  const pen = ownSigns[name]
    ? `fill="none" stroke="${ink}" stroke-width="3" stroke-linecap="round" stroke-linejoin="round"`
    : `fill="${ink}"`;
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" viewBox="-6 -6 36 36">` +
    `<rect x="-6" y="-6" width="36" height="36" rx="${cornerRadius}" fill="#${hex}"/><path ${pen} d="${path}"/></svg>\n`
  );
}

/**
 * Gives the bytes of a file with this extension.
 * @param {string} svg
 * @param {string} extension
 */
export async function encodeIcon(svg, extension) {
  if (extension === '.svg') return Buffer.from(svg);
  const image = sharp(Buffer.from(svg));
  if (extension === '.jpg') return image.jpeg().toBuffer();
  const { data, info } = await image.png({ palette: true }).toBuffer({ resolveWithObject: true });
  return extension === '.ico' ? Buffer.concat([icoHeader(info), data]) : data;
}

function findSimpleIcon(/** @type {string} */ name) {
  const icon = Object.values(simpleIcons).find(({ slug }) => slug === name);
  if (!icon) throw new Error(`simple-icons has no "${name}". Add a sign of our own.`);
  return icon;
}

function isLight(/** @type {string} */ hex) {
  const [red = 0, green = 0, blue = 0] = Buffer.from(hex, 'hex');
  return 0.299 * red + 0.587 * green + 0.114 * blue > 160;
}

/** An `.ico` file may hold a PNG as it is, behind a header for one picture. */
function icoHeader(/** @type {import('sharp').OutputInfo} */ png) {
  const header = Buffer.alloc(22);
  header.writeUInt16LE(1, 2); // an icon
  header.writeUInt16LE(1, 4); // one picture
  header.writeUInt8(png.width, 6);
  header.writeUInt8(png.height, 7);
  header.writeUInt16LE(1, 10); // colour planes
  header.writeUInt16LE(32, 12); // bits per pixel
  header.writeUInt32LE(png.size, 14);
  header.writeUInt32LE(header.length, 18);
  return header;
}
