import { expect, test } from 'vitest';
import { extractFilename, formatBytes, sanitizeFilename } from './file-names.ts';

test.each([
  ['Q1  report.pdf', 'Q1_report.pdf'],
  ['a<b>:"c|d?*.txt', 'a_b_c_d_.txt'],
  ['../../.ssh/authorized_keys', '.._.._.ssh_authorized_keys'],
  ['..', ''],
  ['.env', '.env'],
  ['report.pdf. .', 'report.pdf._'],
  ['report.pdf...', 'report.pdf'],
  ['NUL', '_NUL'],
  ['com1.tar.gz', '_com1.tar.gz'],
  ['console.log', 'console.log'],
  ['invoice\u202Efdp.exe\u200B', 'invoicefdp.exe'],
  ['$(touch x)`id`;a&b.pdf', '(touch_x)_id_a_b.pdf'],
  [`${'a'.repeat(300)}.pdf`, `${'a'.repeat(196)}.pdf`],
  [`${'語'.repeat(300)}.pdf`, `${'語'.repeat(78)}.pdf`],
])('%j is saved as %j', (name, saved) => expect(sanitizeFilename(name)).toBe(saved));

const pdf = Buffer.from('%PDF-1.7');
const png = Buffer.from('89504e470d0a1a', 'hex');
const byTime = (ending: string) =>
  new RegExp(`^download_\\d{4}-\\d\\d-\\d\\dT\\d\\d-\\d\\d-\\d\\d\\${ending}$`);

test.each<[string | null, string, string | null, Buffer, string | RegExp]>([
  ['attachment; filename="Q1 report.pdf"', '/x.bin', null, pdf, 'Q1_report.pdf'],
  ["attachment; filename*=UTF-8''na%C3%AFve%2F..%2Fa.txt", '/x', null, pdf, 'naïve_.._a.txt'],
  [`attachment; filename="Ada's; Q1.pdf"`, '/x', null, pdf, "Ada's_Q1.pdf"],
  [`attachment; filename="na_ve.txt"; filename*=UTF-8''na%C3%AFve.txt`, '/x', null, pdf, 'naïve.txt'],
  ['attachment; filename=100%.pdf', '/x', null, pdf, '100%.pdf'],
  ['attachment; filename=".."', '/x', 'image/png', pdf, byTime('.png')],
  [null, '/files/a.csv?from=b/c', null, pdf, 'a.csv'],
  [null, '/files/7', 'application/octet-stream', pdf, byTime('.pdf')],
  [null, '/files/7', 'application/octet-stream', png, byTime('.bin')],
  [null, '/files/7', 'constructor', png, byTime('.bin')],
  [null, '/files/7', 'application/octet-stream', Buffer.from('a,b'), byTime('.txt')],
])('disposition %j of %s (%s)', (disposition, path, contentType, bytes, name) => {
  const headers = new Headers(disposition === null ? {} : { 'content-disposition': disposition });
  expect(extractFilename({ headers }, path, contentType, bytes)).toEqual(
    typeof name === 'string' ? name : expect.stringMatching(name),
  );
});

test.each([
  [0, '0 B'],
  [1023, '1023 B'],
  [1536, '1.5 KB'],
  [524_288_000, '500.0 MB'],
  [3 * 1024 ** 4, '3072.0 GB'],
])('%i bytes are %s', (count, text) => expect(formatBytes(count)).toBe(text));
