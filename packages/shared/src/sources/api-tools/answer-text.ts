import { cutText } from '@zentrove/core/text/cut-text';

type Headers = Response['headers'];

/** What Node 20 leaves as characters that nobody sees: the signs of "windows-1252" from 128 to 159. */
const WINDOWS_SIGNS = '€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8DŽ\x8F\x90‘’“”•–—˜™š›œ\x9DžŸ';

/** Reads a text in the letters in which the service says that it has written it. A name that nobody knows says nothing. */
export function decodeText(bytes: Uint8Array, headers: Headers): string {
  const decoder = createDecoder(findCharset(bytes, headers));
  const text = decoder.decode(bytes);
  if (decoder.encoding !== 'windows-1252') return text;
  return text.replaceAll(/[\x80-\x9F]/g, (sign) => WINDOWS_SIGNS.charAt(sign.charCodeAt(0) - 128));
}

function createDecoder(charset: string | undefined) {
  try {
    return new TextDecoder(charset);
  } catch {
    return new TextDecoder();
  }
}

function findCharset(bytes: Uint8Array, headers: Headers): string | undefined {
  const start = Buffer.from(bytes.subarray(0, 200)).toString('latin1');
  // Tables for spreadsheets often begin so, and the header says nothing of it.
  if (start.startsWith('\xFF\xFE')) return 'utf-16le';
  const named =
    /charset\s*=\s*"?([\w-]+)/i.exec(headers.get('content-type') ?? '') ??
    /^\s*<\?xml[^>]*\sencoding=["']([\w-]+)/.exec(start);
  return named?.[1];
}

/** Without them, the first page passes for all there is. */
const TOLD_HEADERS = ['Link', 'Location', 'Retry-After'];
/** Some pages announce each of their pictures. */
const LONGEST_HEADER = 2000;

/** Gives what stands below the text of an answer: where it goes on, where something new lies, and how long to wait. */
export function describeHeaders(headers: Headers): string {
  const lines = TOLD_HEADERS.flatMap((name) => {
    const value = headers.get(name);
    return value ? [`${name}: ${cutText(value, LONGEST_HEADER)}`] : [];
  });
  return lines.length > 0 ? `\n\n${lines.join('\n')}` : '';
}
