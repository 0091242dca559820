const WIDE_TEXT = 0x0fa0;
const PLAIN_TEXT = 0x0fa8;
const MASTER = 0x03f8;

/** Reads the texts of a presentation of PowerPoint 97 to 2003, each of them once. */
export function pptToMarkdown(presentation: Buffer): string {
  const texts = new Set<string>();
  collectTexts(presentation, texts);
  return [...texts].join('\n\n');
}

function collectTexts(records: Buffer, texts: Set<string>): void {
  for (let position = 0; position + 8 <= records.length;) {
    const type = records.readUInt16LE(position + 2);
    const end = position + 8 + records.readUInt32LE(position + 4);
    const data = records.subarray(position + 8, end);
    const holdsRecords = (records.readUInt16LE(position) & 15) === 15;
    if (type === WIDE_TEXT) addText(data.toString('utf16le'), texts);
    if (type === PLAIN_TEXT) addText(data.toString('latin1'), texts);
    // The master's texts say "Click to edit".
    if (holdsRecords && type !== MASTER) collectTexts(data, texts);
    position = end;
  }
}

/** Paragraphs end in a carriage return, and lines within one in a tabulator for lines. */
function addText(text: string, texts: Set<string>): void {
  const lines = text.replaceAll(/[\r\v]/g, '\n').trim();
  // What stands alone is the place of a page number.
  if (lines && lines !== '*') texts.add(lines);
}
