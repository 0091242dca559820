import { strToU8, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { convertToMarkdown } from './convert-to-markdown.ts';
import { officeToMarkdown } from './office-to-markdown.ts';
import { cellRecord, pack, packCompoundFile, slideRecord } from './testing/older-documents.ts';

const zip = (files: Record<string, string>) =>
  Buffer.from(
    zipSync(Object.fromEntries(Object.entries(files).map(([name, text]) => [name, strToU8(text)]))),
  );

const relations = (...targets: [id: string, type: string, target: string][]) =>
  `<Relationships>${targets
    .map(([id, type, target]) => `<Relationship Id="${id}" Type="http://x/${type}" Target="${target}"/>`)
    .join('')}</Relationships>`;

const letter = (body: string) =>
  zip({
    '[Content_Types].xml':
      '<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Override PartName="/word/document.xml" ContentType="application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml"/></Types>',
    'word/document.xml': `<w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"><w:body>${body}</w:body></w:document>`,
  });
const words = (text: string, style = '') => `<w:p>${style}<w:r><w:t>${text}</w:t></w:r></w:p>`;
const cell = (text: string) => `<w:tc>${words(text)}</w:tc>`;

test('a letter keeps its headings and tables', async () => {
  const heading = '<w:pPr><w:pStyle w:val="Heading2"/></w:pPr>';
  const table = `<w:tbl><w:tr>${cell('Who')}${cell('a|b')}</w:tr><w:tr>${cell('Ada')}${cell('2')}</w:tr></w:tbl>`;
  // In a thread of its own, as the app does it.
  expect(await convertToMarkdown(letter(words('Costs &amp; more', heading) + table))).toBe(
    '## Costs & more\n\n| Who | a\\|b |\n| --- | --- |\n| Ada | 2 |',
  );
});

test('a spreadsheet tells its sheets by name, dates as dates, and leaves each cell in its column', async () => {
  const workbook = zip({
    'xl/workbook.xml':
      '<workbook><sheets><sheet name="A &amp; B" sheetId="7" r:id="r2"/><sheet name="Empty" r:id="r1"/></sheets></workbook>',
    'xl/_rels/workbook.xml.rels': relations(
      ['r1', 'worksheet', 'worksheets/sheet1.xml'],
      ['r2', 'worksheet', '/xl/worksheets/sheet2.xml'],
    ),
    'xl/sharedStrings.xml':
      '<sst><si><t>Day</t></si><si><r><t>Su</t></r><r><t>m</t></r><rPh><t>said</t></rPh></si></sst>',
    'xl/styles.xml':
      '<styleSheet><numFmts><numFmt numFmtId="164" formatCode="[Red]0.0"/><numFmt numFmtId="165" formatCode="d\\.m\\.yy"/></numFmts><cellXfs><xf numFmtId="0"/><xf numFmtId="165"/><xf numFmtId="164"/></cellXfs></styleSheet>',
    'xl/worksheets/sheet1.xml': '<worksheet><sheetData/></worksheet>',
    'xl/worksheets/sheet2.xml':
      '<worksheet><sheetData><row r="1"><c r="A1" t="s"><v>0</v></c><c r="C1" t="s"><v>1</v></c></row><row r="2"/><row r="3"><c r="A3" s="1"><v>45291.75</v></c><c r="B3" t="inlineStr"><is><t>x</t></is></c><c r="C3" s="2"><f>A1</f><v>0.30000000000000004</v></c></row></sheetData></worksheet>',
  });
  expect(await officeToMarkdown(workbook)).toBe(
    '## A & B\n\n| Day |  | Sum |\n| --- | --- | --- |\n| 2023-12-31 18:00:00 | x | 0.3 |',
  );
});

test('a presentation tells its slides in their order, with what the speaker notes', async () => {
  const paragraph = (text: string) => `<a:p><a:r><a:t>${text}</a:t></a:r></a:p>`;
  const presentation = zip({
    'ppt/presentation.xml':
      '<p:presentation><p:sldIdLst><p:sldId id="256" r:id="r2"/><p:sldId r:id="r1" id="257"/></p:sldIdLst></p:presentation>',
    'ppt/_rels/presentation.xml.rels': relations(
      ['r1', 'slide', 'slides/slide1.xml'],
      ['r2', 'slide', 'slides/slide2.xml'],
    ),
    'ppt/slides/slide1.xml': `<p:sld>${paragraph('Last')}</p:sld>`,
    'ppt/slides/slide2.xml': `<p:sld><p:sp>${paragraph('First')}</p:sp><a:tbl><a:tr><a:tc>${paragraph('Cell')}</a:tc></a:tr></a:tbl></p:sld>`,
    'ppt/slides/_rels/slide2.xml.rels': relations(['r1', 'notesSlide', '../notesSlides/notes1.xml']),
    'ppt/notesSlides/notes1.xml': `<p:notes><p:sp><p:ph type="sldNum"/>${paragraph('1')}</p:sp><p:sp><p:ph type="body"/>${paragraph('Smile')}</p:sp></p:notes>`,
  });
  expect(await officeToMarkdown(presentation)).toBe(
    '## Slide 1\n\nFirst\n\n| Cell |\n| --- |\n\nNotes:\n\nSmile\n\n## Slide 2\n\nLast',
  );
});

test('an older spreadsheet is read, also where a text goes on in a further record', async () => {
  const begin = cellRecord(0x0809, [0x0600, 2], [5, 2]);
  const global = (sheetAt: number) =>
    Buffer.concat([
      begin,
      cellRecord(0x041e, [164, 2], [7, 2], [0, 1], 'yyyy-mm'),
      cellRecord(0xe0, [0, 2], [0, 2]),
      cellRecord(0xe0, [0, 2], [164, 2]),
      cellRecord(0x85, [sheetAt, 4], [0, 2], [4, 1], [0, 1], 'Jobs'),
      cellRecord(0xfc, [2, 4], [2, 4], [3, 2], [0, 1], 'Day', [5, 2], [0, 1], 'Pr'),
      cellRecord(0x3c, [1, 1], Buffer.from('ice', 'utf16le')),
      cellRecord(0x0a),
    ]);
  const at = (row: number, column: number, style = 0) => pack([row, 2], [column, 2], [style, 2]);
  const sheet = [
    begin,
    cellRecord(0xfd, at(0, 0), [0, 4]),
    cellRecord(0xfd, at(0, 1), [1, 4]),
    cellRecord(0x0203, at(1, 0, 1), [45_291, 8]),
    cellRecord(0xbd, [1, 2], [1, 2], [0, 2], [(1250 << 2) | 3, 4], [0, 2], [(7 << 2) | 2, 4], [2, 2]),
    cellRecord(0x06, at(2, 0), [0, 2], [0, 4], [0xffff, 2]),
    cellRecord(0x0207, [4, 2], [0, 1], 'done'),
    cellRecord(0x0a),
  ];
  const workbook = Buffer.concat([global(global(0).length), ...sheet]);
  expect(await officeToMarkdown(packCompoundFile('Workbook', workbook))).toBe(
    '## Jobs\n\n| Day | Price |  |\n| --- | --- | --- |\n| 2023-12-31 | 12.5 | 7 |\n| done |',
  );
});

test('an older presentation is read without what its master says', async () => {
  const text = (words: string) => slideRecord(0x0fa0, Buffer.from(words, 'utf16le'));
  const slide = slideRecord(
    0x03ee,
    Buffer.concat([text('Plan\rB'), slideRecord(0x0fa8, Buffer.from('Cost'))]),
    true,
  );
  const presentation = Buffer.concat([slideRecord(0x03f8, text('Click to edit'), true), slide, slide]);
  expect(await officeToMarkdown(packCompoundFile('PowerPoint Document', presentation))).toBe(
    'Plan\nB\n\nCost',
  );
});

test.each([
  ['a protected document', packCompoundFile('EncryptedPackage', Buffer.from('x')), 'protected by a password'],
  ['a broken one', Buffer.from('PK\u0003\u0004 and no more'), 'invalid zip data'],
  ['a film', Buffer.from([0, 0, 0, 0xff, 0xfe]), 'no Office document'],
])('%s is refused', async (_name, document, reason) => {
  await expect(convertToMarkdown(document)).rejects.toThrow(reason);
});
