import { isUtf8 } from 'node:buffer';
import { buffer } from 'node:stream/consumers';
import { zipSync } from 'fflate';
import mammoth from 'mammoth';
import WordExtractor from 'word-extractor';
import BufferReader from 'word-extractor/lib/buffer-reader.js';
import OleCompoundDoc from 'word-extractor/lib/ole-compound-doc.js';
import { htmlToMarkdown } from './html-to-markdown.ts';
import { unpack } from './package-files.ts';
import { pptToMarkdown } from './ppt.ts';
import { pptxToMarkdown } from './pptx.ts';
import { xlsToMarkdown } from './xls.ts';
import { xlsxToMarkdown } from './xlsx.ts';

/** Gives the text of an Office document. What it is tells its content: names often do not. */
export async function officeToMarkdown(document: Buffer): Promise<string> {
  const beginning = document.subarray(0, 4).toString('hex');
  if (beginning === '504b0304') return packageToMarkdown(document);
  if (beginning === 'd0cf11e0') return compoundFileToMarkdown(document);
  // Many programs call a web page or a table of plain text a spreadsheet.
  if (isUtf8(document)) return document.toString();
  throw new Error('It is no Office document');
}

async function packageToMarkdown(document: Buffer): Promise<string> {
  const files = unpack(document);
  if ('xl/workbook.xml' in files) return xlsxToMarkdown(files);
  if ('ppt/presentation.xml' in files) return pptxToMarkdown(files);
  // Packed anew it holds no more than we have let through.
  const texts = Buffer.from(zipSync(files, { level: 0 }));
  const { value } = await mammoth.convertToHtml(
    { buffer: texts },
    { convertImage: mammoth.images.imgElement(async () => ({ src: '' })) },
  );
  return htmlToMarkdown(value);
}

async function compoundFileToMarkdown(document: Buffer): Promise<string> {
  const file = await new OleCompoundDoc(new BufferReader(document)).read();
  const read = (name: string) => buffer(file.stream(name));
  const workbook = await read('Workbook');
  if (workbook.length > 0) return xlsToMarkdown(workbook);
  const presentation = await read('PowerPoint Document');
  if (presentation.length > 0) return pptToMarkdown(presentation);
  if ((await read('EncryptedPackage')).length > 0) throw new Error('It is protected by a password');
  const text = await new WordExtractor().extract(document);
  return [text.getBody(), text.getTextboxes(), text.getFootnotes(), text.getEndnotes()]
    .map((part) => part.trim())
    .filter(Boolean)
    .join('\n\n');
}
