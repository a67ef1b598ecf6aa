/*
 * Tests searching in opened PDF files, from made bytes to hits on pages. Hits are counted as
 * rectangles per page, mostly by polling, since they may come after the search call has returned.
 * Some tests go on to copy the text, or to mark the hits, black them out and save, and then read
 * the saved file anew to see what is left in it.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import type { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import { madeDocument } from '../testing/madePdf.ts';
import { openPdf, readPdf, savePdf } from '../testing/openedPdf.ts';

beforeAll(useFontPack);

test('what people have put onto pages is found, too, and pages that are gone are not', async () => {
  const document = await openPdf(madeDocument([{ lines: ['First word'] }, { lines: ['second word'] }]));
  // The table lands on the first page, which then holds the word twice: once in the file's own
  // text and once in the cell.
  document.AddTable(1, 1);
  const frame = document.pdfPages[0]!.cSld.spTree[0] as unknown as CGraphicFrame;
  frame.graphicObject!.GetRow(0)!.Get_Cell(0)!.GetContent().GetAllParagraphs()[0]!.AddText('My word');
  const found = async (): Promise<number[]> => {
    document.search.find(Object.assign(new CSearchSettings(), { Text: 'WORD' }), true);
    const counts = (): number[] => document.pdfPages.map((page) => document.search.rectsOf(page).length);
    // Waiting for every page to have a hit works because each page here contains the word; a page
    // without one would let the poll time out.
    await expect.poll(counts).not.toContain(0);
    return counts();
  };
  expect(await found()).toEqual([2, 1]);
  document.deleteSlide(0);
  // The first page took its two hits along, and the one of the former second page remains.
  expect(await found()).toEqual([1]);
});

test('signs that patterns take for their own are found', async () => {
  const document = await openPdf(madeDocument([{ lines: ['Jo Smith-Ray a.b [x]'] }]));
  const find = (Text: string): void => {
    // Each text is expected once, so a hit left from the text before would satisfy the poll too
    // early.
    document.search.end();
    document.search.find(Object.assign(new CSearchSettings(), { Text }), true);
  };
  // These differ from the page in case, contain a dot and brackets that a regular expression would
  // read as its own, or have two blanks where the page has one.
  for (const text of ['smith-ray', 'a.b [x]', 'Jo  Smith']) {
    find(text);
    await expect.poll(() => document.search.rectsOf(document.pdfPages[0]!).length).toBe(1);
  }
});

test('names that go on in the next line behind their hyphen are found, and copied with it', async () => {
  const lines = ['Ann Smith-', 'Ray of flat 12-', '34 pays the trans-', 'port.'];
  const document = await openPdf(madeDocument([{ lines }]));
  // The first two keep the hyphen at the line's end as part of the name or number; the last one
  // has to match without it.
  for (const Text of ['Smith-Ray', '12-34', 'transport']) {
    document.search.find(Object.assign(new CSearchSettings(), { Text }), true);
    await expect.poll(() => document.search.rectsOf(document.pdfPages[0]!).length).toBe(1);
  }
  document.SelectAll();
  const copied = await document.readSelection(document.selection.clone());
  // Blanks and line breaks are taken out before comparing, so this checks letters and hyphens: two
  // hyphens stay, and the one within the divided word is gone.
  expect(copied.replace(/\s+/g, '')).toBe('AnnSmith-Rayofflat12-34paysthetransport.');
});

test('names whose accents are drawn over their letters are copied, found and blacked out', async () => {
  // Numbers in a TJ array shift what follows, in thousandths of the letter size, and positive ones
  // go left. At 12 points, 333 moves back about 4 points, so the letter comes under the accent
  // just drawn. In the last word the letter comes first: back 444, the accent, then 111 onwards.
  // The raw string keeps the backslashes for the PDF to read.
  const pieces = String.raw`(M\250) 333 (uller, Poincar\264) 445 (e, na\250) 278 (ive, l\264eau, Schro) 444 (\250) -111 (dinger)`;
  const bytes = madeDocument([{ content: `BT /F1 12 Tf 72 700 Td [${pieces}] TJ ET` }]);
  const document = await openPdf(bytes);
  document.SelectAll();
  const copied = await document.readSelection(document.selection.clone());
  // An accent may be somebody's apostrophe.
  expect(copied.trim()).toBe('Müller, Poincaré, naïve, l´eau, Schrödinger');
  document.search.find(Object.assign(new CSearchSettings(), { Text: 'müller' }), true);
  await expect.poll(() => document.search.rectsOf(document.pdfPages[0]!).length).toBe(1);
  // Marking is awaited, because the next step applies the marks that exist by then.
  await document.search.mark(true);
  document.applyRedacts();
  // Opening gave the library a copy of these bytes, so the same array can serve here as the file
  // to be changed.
  const saved = await readPdf(await savePdf(document, bytes));
  // Composed and separate accents count as equal after normalizing. The word is gone with its
  // accent, and its neighbours keep theirs.
  expect(saved.getText(0).normalize('NFC').trim()).toBe(', Poincaré, naïve, l´eau, Schrödinger');
});

test('a number in a field is found as people see it', async () => {
  // Brackets delimit strings in PDF, so those of the script call get a backslash; it is doubled
  // here because the template would swallow a single one.
  const script = (key: string, name: string): string =>
    `/${key} << /S /JavaScript /JS (${name}\\(2, 2, 0, 0, "", true\\)) >>`;
  const format = `/AA << ${script('F', 'AFNumber_Format')} ${script('K', 'AFNumber_Keystroke')} >>`;
  const field = `<< /Type /Annot /Subtype /Widget /FT /Tx /T (sum) /V (1234.5) /Rect [72 600 272 620] /F 4 /DA (/Helv 12 Tf 0 g) ${format} >>`;
  const document = await openPdf(madeDocument([{ annotations: [field] }]));
  // The field stores 1234.5, and its format script shows two decimals, a comma before them and a
  // dot between thousands. The search has to match that shown form.
  document.search.find(Object.assign(new CSearchSettings(), { Text: '1.234,50' }), true);
  await expect.poll(() => document.search.rectsOf(document.pdfPages[0]!).length).toBe(1);
  // Hosts give a number back as they have got it.
  document.setFormsData([{ key: 'sum', value: '12.345' }]);
  // Were the dot taken for a mark between thousands, the value would come back changed.
  expect(document.getFormsData().map(({ value }) => value)).toEqual(['12.345']);
});

test('what fields, notes, remarks and links say is found, and goes with what is marked', async () => {
  const annotation = (kind: string, y: number, more: string): string =>
    `<< /Type /Annot /Subtype /${kind} /Rect [72 ${y} 272 ${y + 20}] /F 4 /DA (/Helv 12 Tf 0 g) ${more} >>`;
  // The stamp has its words in this drawn form alone, not in its contents entry.
  const look = {
    dictionary: '/Type /XObject /Subtype /Form /BBox [0 0 200 20] /Resources << /Font << /F1 3 0 R >> >>',
  };
  const bytes = madeDocument(
    [
      {
        lines: ['Ask Mary Lee', 'An open line'],
        annotations: [
          annotation('Widget', 600, '/FT /Tx /T (name) /V (Mary Lee)'),
          annotation('Widget', 570, '/FT /Ch /Ff 131072 /T (choice) /Opt [(Ann) (Mary Lee)] /V (Ann)'),
          annotation('FreeText', 540, '/Contents (Call Mary Lee)'),
          annotation('Stamp', 510, '/AP << /N 4 0 R >>'),
          annotation('Highlight', 745, '/Contents (Mary Lee said so) /QuadPoints [72 760 272 760 72 745 272 745]'),
          annotation('Text', 450, '/Contents (Really?) /T (Mary Lee) /IRT 11 0 R'),
          annotation('Link', 420, '/Contents (Letter to Mary Lee) /A << /S /URI /URI (https://example.org) >>'),
          annotation('Widget', 390, '/FT /Tx /T (kept) /V (kept)'),
          annotation('Text', 360, '/Contents (Who knows?) /T (Zoe)'),
        ],
      },
    ],
    [{ ...look, stream: 'BT /F1 12 Tf 2 5 Td (By Mary Lee) Tj ET' }],
  );
  const document = await openPdf(bytes);
  // Remarks have to be loaded first, since the answer below is attached to the last one known.
  await document.loadRemarks({ file: 0, index: 0 });
  // Answers that somebody has just given are found, too.
  document.changeKnownRemark(document.remarksOf(0).at(-1)!, 'Mary Lee', { author: 'Bob', time: '1' });
  document.search.find(Object.assign(new CSearchSettings(), { Text: 'mary lee' }), true);
  await document.search.mark(true);
  // The line on the page, seven annotations with the name and the answer just given make nine. For
  // the choice field, the name is among the options while another one is chosen.
  expect(document.search.rectsOf(document.pdfPages[0]!)).toHaveLength(9);
  document.applyRedacts();
  const saved = await savePdf(document, bytes);
  // Latin-1 turns each byte into one sign, so this looks through the whole file rather than just
  // the text that pages show.
  expect(Buffer.from(saved).toString('latin1')).not.toMatch(/Mary|Lee/);
  const file = await readPdf(saved);
  expect(file.getText(0).replace(/\s+/g, ' ').trim()).toBe('Ask An open line');
  expect(file.getNotes(0).fields.map(({ value }) => value)).toEqual(['kept']);
  // What didn't match has to survive: the other field and the last remark are still there, while
  // the link went with its description.
  expect([file.getRemarks(0).map(({ said }) => said), file.getLinks(0)]).toEqual([['Zoe: Who knows?'], []]);
});
