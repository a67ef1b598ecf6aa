/*
 * Checks that showing the start of a long document early does not alter the document that is
 * finally read, and that fonts are found for the right letters. The first test reads each document
 * twice, once straight through and once with a pause in which the blocks read so far are lent,
 * laid out, painted and taken back, and then compares layout and written bytes. The others read
 * small documents in one go and look at the fonts asked for. The clock is faked because the
 * written bytes hold a time.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { docxToBinary } from '#converter/docx/index.ts';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { p, run, section, table } from '../../../../tests/openedDocument.ts';
import { nothing, store } from '../../../../tests/savedDocument.ts';
import { layoutOf } from '../../../../tests/wordDocument.ts';
import { setCheckSymbols } from '../../../common/base/globals.ts';
import type { CFont } from '../../../common/fonts/selection/FontPickerByCharacter.ts';
import { BinaryFileReader } from '../../binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '../../binary/BinaryFileWriter.ts';
import type { DocReadResult } from '../../binary/DocReadResult.ts';
import { CDocument } from '../../document/CDocument.ts';
import { fontsOf, fontsOfStart } from '../formatting/fontsOfText.ts';
import { layFirstPages, lendBlocks, readFirstPages } from './firstPages.ts';

beforeAll(useFontPack);
beforeAll(useHistory);
// Files tell when they were written.
beforeAll(() => void vi.useFakeTimers({ toFake: ['Date'] }));
afterAll(() => void vi.useRealTimers());

/** Bytes that take a while to read. */
const longBinary = 1_000_000;
const words = 'one two three four five six seven eight nine ten ';
/**
 * Mixes what a layout could leave traces in: blocks 1, 8, 15 are tables, 2, 9, 16 are numbered,
 * and 3, 10, 17 refer to footnotes.
 */
const block = (index: number): string => {
  const text = `${index} ${words.repeat(3)}`;
  if (index % 7 === 1) return table(p(text));
  if (index % 7 === 2) return p(text, '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>');
  // 59 leaves 3 when divided by 7, so it passes the tests above and ends a section where a
  // footnote reference would have been.
  if (index === 59) return p(text, section());
  return `<w:p>${run(text)}${index % 7 === 3 ? `<w:r><w:footnoteReference w:id="${index}"/></w:r>` : ''}</w:p>`;
};

/**
 * Enough to leave much unread at the first try, which wants 140 lines. Paragraphs of some 150
 * characters count as two lines and a table of one row as one, so seven blocks make 13 lines and
 * about 76 blocks will do.
 */
const count = 180;
const longText = Array.from({ length: count }, (_, index) => block(index + 1)).join('');
const broad = '<w:sectPr><w:pgSz w:w="16838" w:h="11906"/></w:sectPr>';
/**
 * Rows of a table that is still open are lent only if its columns are fixed or its cells state
 * their widths. This serves the second way, the fixed layout in the last case the first.
 */
const ownWidth = '<w:tcPr><w:tcW w:w="2000" w:type="dxa"/></w:tcPr>';
/** The last row of any table is in large letters, as its style wants. */
const longTable = (settings: string, cell: string): string => {
  // The last row at the time of showing is not the last in the end, so a leftover of the early
  // layout would show as large letters in the middle.
  const row = (index: number) => `<w:tr><w:tc>${cell}${p(`${index}`)}</w:tc><w:tc>${cell}${p(words)}</w:tc></w:tr>`;
  const rows = Array.from({ length: count }, (_, index) => row(index)).join('');
  return `<w:tbl><w:tblPr><w:tblStyle w:val="Last"/>${settings}<w:tblLook w:val="0040"/></w:tblPr><w:tblGrid><w:gridCol w:w="900"/><w:gridCol w:w="3000"/></w:tblGrid>${rows}</w:tbl><w:p/>`;
};
const styles =
  '<w:style w:type="table" w:styleId="Last"><w:name w:val="Last"/><w:tblStylePr w:type="lastRow"><w:rPr><w:sz w:val="60"/></w:rPr></w:tblStylePr></w:style>';

// The number is how many pages fill the view. With 1, a single page can do and is repeated to make
// two; 3 is never met, as at most two pages are offered, so the layout stops once a third is laid.
test.each([
  ['a long text', 1, longText],
  ['a long text behind a broad page', 1, p('wide', broad) + longText],
  ['a long table', 2, longTable('', ownWidth)],
  ['a long table of fixed columns', 3, longTable('<w:tblLayout w:type="fixed"/>', '')],
])('the first pages of %s are shown before it is read, and leave no trace in it', async (_name, seen, body) => {
  const note = (id: number): string => `<w:footnote w:id="${id}">${p('note')}</w:footnote>`;
  const parts = {
    styles,
    footnotes: Array.from({ length: count }, (_, index) => note(index + 1)).join(''),
    numbering:
      '<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>',
  };
  const binary = docxToBinary(makeDocx({ body: body + section(), parts }), store, nothing);
  // 16838 twentieths of a point are 16838 / 1440 × 25.4 = 297 mm. When the first page is broad,
  // one page is not enough to show, so the second has its true width.
  const widths = body.includes(broad) ? [297, 106] : [106, 106];
  const open = async (isShown: boolean): Promise<CDocument> => {
    const document = new CDocument();
    const reader = new BinaryFileReader(document);
    const steps = reader.readInSteps(binary);
    // Runs in the middle of reading, the one moment when the pages exist: layFirstPages empties
    // document.Pages after painting.
    const paint = vi.fn(() => {
      expect(reader.blocks.length).toBeLessThan(count);
      expect(document.Pages.map(({ Width }) => Math.round(Width))).toEqual(widths);
    });
    const show = async (): Promise<boolean> => {
      // The blocks must be given back before reading goes on, whether or not they filled the
      // pages.
      const takeBack = lendBlocks(reader);
      const isEnough = layFirstPages(document, (pages) => pages.length === seen, paint);
      takeBack();
      return isEnough;
    };
    const take = async (some: Iterable<unknown>): Promise<void> => void Array.from(some);
    // The made-up size passes the limit for long texts and makes the unread share weigh enough;
    // the true size of the binary is not used.
    if (isShown) await readFirstPages(reader, steps, longBinary, take, show);
    expect(paint).toHaveBeenCalledTimes(isShown ? 1 : 0);
    // The same iterator goes on where the early reading stopped; for the plain document this is
    // all of the reading.
    await take(steps);
    document.RecalculateAllAtOnce(true);
    return document;
  };
  const [plain, shown] = [await open(false), await open(true)];
  expect(layoutOf(shown)).toEqual(layoutOf(plain));
  expect(new BinaryFileWriter(shown).GetResult()).toEqual(new BinaryFileWriter(plain).GetResult());
});

const read = (file: Parameters<typeof makeDocx>[0]): [CDocument, DocReadResult] => {
  const document = new CDocument();
  const reader = new BinaryFileReader(document);
  // On only while the text is read, and off again so that it does not reach into other tests.
  setCheckSymbols(true);
  Array.from(reader.readInSteps(docxToBinary(makeDocx(file), store, nothing)));
  setCheckSymbols(false);
  return [document, reader.oReadResult];
};

test('a number that is bold like the mark of its paragraph has its font from the start', () => {
  const numbering =
    '<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/><w:rPr><w:rFonts w:ascii="Courier New" w:hAnsi="Courier New"/></w:rPr></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>';
  const list = '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>';
  const body = p('plain', list) + p('bold', `${list}<w:rPr><w:b/></w:rPr>`) + section();
  const [document, found] = read({ body, parts: { numbering } });
  const styles = fontsOf(document, found).flatMap(({ name, style }) => (name === 'Courier New' ? [style] : []));
  // 0 is the plain number of the first paragraph. 1 is the bold one, which gets its weight from
  // the paragraph mark, though the list names only the font.
  expect(styles).toEqual([0, 1]);
});

test('the first page needs the fonts of its own letters alone', () => {
  const inFonts = (text: string, ascii: string): string =>
    `<w:p>${run(text, `<w:rFonts w:ascii="${ascii}" w:hAnsi="${ascii}" w:eastAsia="SimSun"/>`)}</w:p>`;
  // The 180 paragraphs between push the last one far beyond the first page. SimSun is named at
  // both ends, but only the last paragraph has a letter that needs it.
  const body = [inFonts('one', 'Arial'), ...Array(count).fill(p('two')), inFonts('三', 'Courier New')].join('');
  const [document, found] = read({ body: body + section() });
  const first = fontsOfStart(document, found).flatMap(({ fonts }) => fonts);
  const asked = (fonts: readonly CFont[]): boolean[] =>
    ['Arial', 'SimSun', 'Courier New'].map((name) => fonts.some((font) => font.name === name));
  expect([asked(first), asked(fontsOf(document, found))]).toEqual([
    [true, false, false],
    [true, true, true],
  ]);
});
