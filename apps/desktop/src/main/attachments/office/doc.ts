import WordExtractor from 'word-extractor';

const WORD_97 = 0xa5ec;
const IS_PROTECTED = 0x0100;
/** Those of headers are left by the reader. */
// oxlint-disable-next-line no-control-regex
const FIELD_SIGNS = /[\u0013-\u0015]/g;

/**
 * Reads a text document of Word 97 to 2003.
 * @param letter the stream that holds its text, and says at its beginning what it is
 */
export async function docToMarkdown(document: Buffer, letter: Buffer): Promise<string> {
  if (letter.readUInt16LE() !== WORD_97) {
    throw new Error('It comes from a version of Word before 97. Save it in a newer one, and attach that');
  }
  if (letter.readUInt16LE(10) & IS_PROTECTED) throw new Error('It is protected by a password');
  const text = await new WordExtractor().extract(document);
  const parts: [title: string, content: string][] = [
    ['Header:', text.getHeaders({ includeFooters: false })],
    ['', text.getBody()],
    ['', text.getTextboxes()],
    ['', text.getFootnotes()],
    ['', text.getEndnotes()],
    ['Comments:', text.getAnnotations()],
    ['Footer:', text.getFooters()],
  ];
  return parts
    .map(([title, content]) => [title, content.replaceAll(FIELD_SIGNS, '').trim()])
    .flatMap(([title, content]) => (content ? [title, content] : []))
    .filter(Boolean)
    .join('\n\n');
}
