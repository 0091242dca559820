const WIDE_TEXT = 0x0fa0;
const PLAIN_TEXT = 0x0fa8;
const MASTER = 0x03f8;
const COMMENT = 0x2ee0;
/** Within a comment, the second one is what somebody has written. */
const LABEL = 0x0fba;
/** Holds records, though it does not say so. */
const ADDITIONS = 0x138b;
/** What a presentation begins with. */
const DOCUMENT = 0x03e8;

/** Reads the texts of a presentation of PowerPoint 97 to 2003, each of them once. */
export function pptToMarkdown(presentation: Buffer): string {
  const texts = new Set<string>();
  collectTexts(presentation, texts);
  if (texts.size === 0 && presentation.readUInt16LE(2) !== DOCUMENT) {
    throw new Error('It is protected by a password, or comes from a version of PowerPoint before 97');
  }
  return [...texts].join('\n\n');
}

function collectTexts(records: Buffer, texts: Set<string>, isComment = false): void {
  for (let position = 0; position + 8 <= records.length;) {
    const type = records.readUInt16LE(position + 2);
    const end = position + 8 + records.readUInt32LE(position + 4);
    const data = records.subarray(position + 8, end);
    const kind = records.readUInt16LE(position);
    const holdsRecords = (kind & 15) === 15 || type === ADDITIONS;
    if (type === WIDE_TEXT) addText(data.toString('utf16le'), texts);
    if (type === PLAIN_TEXT) addText(data.toString('latin1'), texts);
    if (isComment && type === LABEL && kind >> 4 === 1)
      addText(`Comment: ${data.toString('utf16le')}`, texts);
    // The master's texts say "Click to edit".
    if (holdsRecords && type !== MASTER) collectTexts(data, texts, type === COMMENT);
    position = end;
  }
}

/** Paragraphs end in a carriage return, and lines within one in a tabulator for lines. */
function addText(text: string, texts: Set<string>): void {
  const lines = text.replaceAll(/[\r\v]/g, '\n').trim();
  // What stands alone is the place of a page number.
  if (lines && lines !== '*') texts.add(lines);
}
