/*
 * Makes small PDF files out of hand-written objects, changes them the way people do in the editor,
 * and checks what the saved bytes still say. A test usually goes from madeDocument through openPdf
 * to calls on the document, then through savePdf. The result is looked at twice: unpacked searches
 * the raw bytes for words that must be gone or stay, and readPdf has the library read texts,
 * fields, remarks and dots again. Undoing works on a history that belongs to the whole program, so
 * the steps of a test count in their order. One test also runs the program qpdf, which has to be
 * installed.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { deflateSync, inflateSync } from 'node:zlib';
import { beforeAll, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { border_None } from '../../common/base/codes/borders.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import { CPDFDoc } from '../model/CPDFDoc.ts';
import { pressedOf, type ShownRemark } from '../model/pdfRemarks.ts';
import { type MadeObject, type MadePage, madeDocument, madePdf } from '../testing/madePdf.ts';
import { library, openPdf, readPdf, savePdf } from '../testing/openedPdf.ts';
import { needsPicture } from './blackOut.ts';
import { changePdf } from './changePdf.ts';
import { Pdfium } from './pdfium.ts';
import { pdfMethods } from './pdfMethods.ts';
import { rebuildPdf } from './rebuildPdf.ts';

beforeAll(useFontPack);

/**
 * The rectangle counts in points from the lower left corner, as the file does. What is in more
 * comes last, and some tests write /V or /FT there a second time and count on the later entry
 * being taken. The 4 after /F is the flag for printing; one test replaces it by 2, which hides the
 * field.
 */
const textField = (name: string, value: string, rect: string, more = ''): string =>
  `<< /Type /Annot /Subtype /Widget /FT /Tx /T (${name}) /Rect [${rect}] /DA (/Helv 12 Tf 0 g) /F 4 /V (${value}) ${more} >>`;

/** What stands in a file, packed or not. */
function unpacked(bytes: Uint8Array): string {
  // In latin1 each byte is one letter and back again, so that packed data passes through the text
  // and the search without loss.
  const text = Buffer.from(bytes).toString('latin1');
  // The way to the end of a stream is as short as possible, so two streams don't become one. Their
  // lengths in the dictionaries are not looked at.
  const streams = Array.from(text.matchAll(/stream\r?\n([\s\S]*?)\r?\nendstream/g), ([, data]) => {
    try {
      return inflateSync(Buffer.from(data!, 'latin1')).toString('latin1');
    } catch {
      // Streams that are not packed, or are packed otherwise, don't inflate and are searched as
      // they stand.
      return data!;
    }
  });
  // The raw file stays in front of the streams: titles, values of fields and names stand outside
  // of them. A word that is missing here is therefore in neither place, as long as no other
  // packing or encryption covers it.
  return [text, ...streams].join('\n');
}

/**
 * Texts of the pages in their order, read from the bytes anew and not from a document that is
 * still open. A page without letters, or one that became a picture, gives an empty string.
 */
const texts = async (bytes: Uint8Array): Promise<string[]> => {
  const file = await readPdf(bytes);
  return Array.from({ length: file.pageCount }, (_, page) => file.getText(page).trim());
};

test('what is blacked out is gone from the file: letters, notes and fields, and what headings and screen readers say of them', async () => {
  // The note leads to its window, object 4, which says the same words once more. The page doesn't
  // list that window, so taking the note off the page alone would leave the words in the file.
  const note = '<< /Type /Annot /Subtype /Text /Rect [72 600 92 620] /Contents (Hidden note) /Popup 4 0 R /NM (n) >>';
  const pages: MadePage[] = [
    {
      lines: ['Before HiddenName after', 'next'],
      entries: '/StructParents 0',
      annotations: [
        note,
        textField('secret', 'Hidden value', '72 640 272 660'),
        textField('open', 'kept', '72 500 272 520'),
      ],
    },
    { lines: ['Second'] },
  ];
  const popup = '<< /Type /Annot /Subtype /Popup /Rect [300 600 400 700] /Contents (Hidden note) >>';
  // The references count on how objects are numbered: these others from 4 on, then for each page
  // its content, its annotations and the page itself. Here they are 4 to 8, the content is 9, the
  // annotations are 10 to 12, and the first page is 13, as /Pg says. One more object in this list
  // would shift the pages.
  const others = [
    popup,
    '<< /Type /Outlines /First 6 0 R /Last 6 0 R /Count 1 >>',
    '<< /Title (About HiddenName) /Parent 5 0 R >>',
    '<< /Type /StructTreeRoot /K 8 0 R /ParentTree << /Nums [0 [8 0 R]] >> >>',
    '<< /Type /StructElem /S /P /P 7 0 R /ActualText (HiddenName spoken) /K 0 /Pg 13 0 R >>',
  ];
  const bytes = madeDocument(pages, others, '/Outlines 5 0 R /StructTreeRoot 7 0 R');
  const document = await openPdf(bytes);
  const before = await readPdf(bytes);
  const start = before.getText(0).indexOf('HiddenName');
  // Areas count in points from the top left: left, top, right, bottom. On a page 842 high, the
  // secret field from 640 to 660 lies at 182 to 202, and the note at 222 to 242, so both are
  // within 170 to 250. The open field lies at 322 to 342 and stays. The 10 is the number of
  // letters in HiddenName.
  document.markAreas(0, [...before.getTextRects(0, start, 10), [60, 170, 300, 250]]);
  document.applyRedacts();
  const saved = await savePdf(document, bytes);
  // One search covers the letters, the note and its window, the field, the heading and the text
  // that is read aloud, since each of them has a word with Hidden.
  expect(unpacked(saved)).not.toMatch(/Hidden/);
  const [first, second] = await texts(saved);
  expect([first!.replace(/\s+/g, ' '), second]).toEqual(['Before after next', 'Second']);
  // The fields are asked for as well, because a field without its value would pass the search
  // above and still be there.
  expect((await readPdf(saved)).getNotes(0).fields.map(({ name, value }) => [name, value])).toEqual([['open', 'kept']]);
  // Until then it can be undone.
  document.Document_Undo();
  expect(document.GetAllWidgets('secret')[0]!.value).toBe('Hidden value');
});

// The picture with gray 77 is object 4 and stands on the page directly; 66 is object 5 and is
// drawn by the form 6. Both are shared by the first two pages. The third page has object 7 to
// itself.
test('a picture loses its dots on the page where it is blacked out, and stays whole on the others', async () => {
  // Each dot is one byte, written as two hexadecimal digits, so 16 repeats fill the 4 by 4 dots.
  const picture = (dots: string, more = ''): MadeObject => ({
    dictionary: `/Type /XObject /Subtype /Image /Width 4 /Height 4 /BitsPerComponent 8 /ColorSpace /DeviceGray /Filter /ASCIIHexDecode ${more}`,
    stream: dots.repeat(16),
  });
  const form = '/Type /XObject /Subtype /Form /BBox [0 0 100 100] /Resources << /XObject << /Im 5 0 R >> >>';
  // Object 8 is the mask of object 5. Its dots are 0, but /Decode [1 0] turns them round, so the
  // picture is seen in full.
  const others = [
    picture('77'),
    picture('66', '/SMask 8 0 R'),
    { dictionary: form, stream: 'q 100 0 0 100 0 0 cm /Im Do Q' },
    picture('2a'),
    picture('00', '/Decode [1 0]'),
  ];
  const resources = '/XObject << /Im 4 0 R /Fm 6 0 R >>';
  const content = 'q 100 0 0 100 0 742 cm /Im Do Q q 1 0 0 1 200 742 cm /Fm Do Q';
  const own = { content: 'q 100 0 0 100 0 742 cm /Im Do Q', resources: '/XObject << /Im 7 0 R >>' };
  const bytes = madeDocument([{ content, resources }, { content, resources }, own], others);
  const document = await openPdf(bytes);
  // Each area covers the upper left quarter of one picture, 50 of its 100 points each way. The
  // second picture begins at 200, where the form is moved to.
  document.markAreas(0, [
    [0, 0, 50, 50],
    [200, 0, 250, 50],
  ]);
  // This one covers the picture completely, so none of its dots may be left.
  document.markAreas(2, [[0, 0, 100, 100]]);
  document.applyRedacts();
  const saved = await savePdf(document, bytes);
  const file = await readPdf(saved);
  // A dot takes four values, and the first one is read here. In row 20, the places 20 and 220 lie
  // in the black quarters, and 80 and 280 beside them.
  const grays = [0, 1].map((page) => {
    const pixels = file.render(page, 595, 842)!;
    return [20, 80, 220, 280].map((x) => pixels[4 * (595 * 20 + x)]!);
  });
  // The first page is black at 20 and 220 and has its grays elsewhere. The second page draws the
  // same objects and must keep them, so the first page needs changed pictures of its own.
  expect(grays).toEqual([
    [0, 0x77, 0, 0x66],
    [0x77, 0x77, 0x66, 0x66],
  ]);
  // The byte 2a is a star. The search finds the dots as digits, as they were written, and as
  // bytes, should they have been packed anew.
  expect(unpacked(saved)).not.toMatch(/2a2a|\*\*\*/i);
});

test('a drawn figure that reaches out of a black area makes a picture of its page', async () => {
  // Twelve curves, each 10 points wide, make one figure from 0 to 120. It is moved to 72, so it
  // reaches from 72 to 192, and the last matrix moves everything back for what follows.
  const curves = Array.from({ length: 12 }, (_, at) => `${at * 10} 10 ${at * 10 + 5} 20 ${at * 10 + 10} 0 c`).join(' ');
  const bytes = madeDocument([
    { lines: ['Visible'], content: `1 0 0 1 72 500 cm 0 0 m ${curves} S 1 0 0 1 -72 -500 cm` },
  ]);
  const document = await openPdf(bytes);
  // The area ends at 120 and covers only the first 48 points of the figure. The figure cannot be
  // taken away as a whole, for the rest of it must still be seen.
  document.markAreas(0, [[60, 320, 120, 345]]);
  document.applyRedacts();
  const saved = await savePdf(document, bytes);
  // No letters are left to read, since the page is now a picture, and that includes the word that
  // no area touches.
  expect(await texts(saved)).toEqual(['']);
  const pixels = (await readPdf(saved)).render(0, 595, 842)!;
  const at = (x: number, y: number): number => pixels[4 * (595 * y + x)]!;
  // The first place lies in the black area, the second where the page is empty.
  expect([at(80, 335), at(300, 600)]).toEqual([0, 255]);
  // The first line of the text is still seen.
  expect(Array.from({ length: 40 }, (_, x) => at(72 + x, 68)).some((red) => red < 128)).toBe(true);
});

// Runs twice, as a picture can lose its page by being blacked out or by the page being deleted. In
// both cases the shared list still has a name for it.
test.each([true, false])(
  'a picture does not stay in lists that pages share; it is blacked out: %s',
  async (isBlack) => {
    const size = '/Width 20 /Height 20 /BitsPerComponent 8 /ColorSpace /DeviceGray';
    // Four letters 100 times are 400 bytes, just what 20 by 20 dots need. Unpacked, the dots can
    // be searched for as words.
    const picture = (letters: string): MadeObject => ({
      dictionary: `/Type /XObject /Subtype /Image ${size}`,
      stream: letters.repeat(100),
    });
    // Both pages point to object 6, one dictionary with both pictures. Removing the page alone
    // would leave object 4 reachable from the other page.
    const page = (content: string): MadePage => ({ content, resources: '/XObject 6 0 R' });
    // The second name has a space, written as #20. Whoever compares names in the content with
    // those in the list has to read them the same way, or the picture still in use would be lost.
    const bytes = madeDocument(
      [page('q 500 0 0 500 50 292 cm /One Do Q'), page('q 500 0 0 500 50 292 cm /Other#20one Do Q')],
      [picture('FACE'), picture('TREE'), '<< /One 4 0 R /Other#20one 5 0 R >>'],
    );
    const document = await openPdf(bytes);
    if (isBlack) {
      document.markAreas(0, [[40, 40, 560, 560]]);
      document.applyRedacts();
    } else document.deleteSlide(0);
    const saved = unpacked(await savePdf(document, bytes));
    expect([saved.includes('FACEFACE'), saved.includes('TREETREE')]).toEqual([false, true]);
  },
);

test('what fills a figure as a pattern is gone where a part of it is black', async () => {
  // The tile is as large as the figure that it fills and writes its word with letters of its own.
  // That word stands in the stream of the pattern and not in that of the page.
  const pattern = {
    dictionary:
      '/Type /Pattern /PatternType 1 /PaintType 1 /TilingType 1 /BBox [0 0 200 20] /XStep 200 /YStep 20 /Resources << /Font << /F1 3 0 R >> >>',
    stream: 'BT /F1 12 Tf 2 5 Td (Secret) Tj ET',
  };
  const content = 'q /Pattern cs /P scn 72 600 200 20 re f Q';
  const bytes = madeDocument([{ lines: ['Visible'], content, resources: '/Pattern << /P 4 0 R >>' }], [pattern]);
  const document = await openPdf(bytes);
  // The figure spans 72 to 272, and the area ends at 120. The word is part of the fill, so there
  // are no letters on the page that could be taken out one by one.
  document.markAreas(0, [[70, 220, 120, 245]]);
  // This is asked before anything is blacked out, so that people can be told. The page that
  // markAreas calls 0 is 1 here.
  expect(await document.pagesToPictures()).toEqual([1]);
  document.applyRedacts();
  expect(unpacked(await savePdf(document, bytes))).not.toContain('Secret');
});

test('a page with a watermark stays a text: the box lies over a part of its large letters', async () => {
  // Up in one curve and down in another: a closed shape 90 points wide. Five of them, 95 apart,
  // reach from 70 to 540 and lie behind many lines, as the letters of a watermark do.
  const arc = (x: number): string =>
    `${x} 400 m ${x} 550 ${x + 90} 550 ${x + 90} 400 c ${x + 90} 300 ${x} 300 ${x} 400 c`;
  const outline = `0.8 g ${[0, 1, 2, 3, 4].map((at) => arc(70 + 95 * at)).join(' ')} f 0 g`;
  const form = { dictionary: '/Type /XObject /Subtype /Form /BBox [0 0 595 842]', stream: outline };
  const letters = '0.8 g BT /F1 150 Tf 72 350 Td (DRAFT) Tj ET 0 g';
  const lines = Array.from({ length: 30 }, (_, at) => `Line ${at} has a secret in it`);
  // The same watermark in three ways: as figures in the content, as a form that the page draws,
  // and as real letters of 150 points. None of them may turn the page into a picture.
  for (const content of [outline, '/Fm Do', letters]) {
    const bytes = madeDocument([{ lines, content, resources: '/XObject << /Fm 4 0 R >>' }], [form]);
    const file = await readPdf(bytes);
    const start = file.getText(0).indexOf('secret', file.getText(0).indexOf('Line 20'));
    const rects = file.getTextRects(0, start, 6);
    expect(needsPicture(file, 0, rects)).toBe(false);
    const document = await openPdf(bytes);
    document.markAreas(0, rects);
    document.applyRedacts();
    const [text] = await texts(await savePdf(document, bytes));
    // One of 30 words is gone, and the beginning of its line is still text. This would fail if the
    // page had become a picture, and also if the whole line had been removed.
    expect([text!.match(/secret/g)?.length, text!.includes('Line 20 has a')]).toEqual([29, true]);
    // Only the third way has letters that can be read. There they must stay, although the box lies
    // over a part of them.
    expect(text!.includes('DRAFT')).toBe(content === letters);
  }
});

// The order goes from one, two, three over one, three to three, one. The new page and the inserted
// one come behind the first, and the copy of the first comes right after it. That makes three, its
// copy, the new page, other, one.
test('pages go, move and come, from this file and from another one, and none of a page that is gone stays', async () => {
  const bytes = madeDocument([
    { lines: ['one'] },
    { lines: ['two gone'], annotations: [textField('gone', 'two gone', '72 500 272 520')] },
    { lines: ['three'], entries: '/Rotate 90' },
  ]);
  const document = await openPdf(bytes);
  document.deleteSlide(1);
  document.moveSlide(1, 0);
  document.addSlide();
  // Nine zero bytes are no PDF. The call has to fail and leave the pages as they are, as the order
  // checked below shows.
  await expect(document.insertFile(new Uint8Array(9))).rejects.toThrow();
  await document.insertFile(madeDocument([{ lines: ['other'] }]));
  // The page is turned by 90 degrees, so the area is 842 wide and 595 high: areas follow the page
  // as it is seen. It is blacked out before it is copied, so that the copy has nothing of it
  // either.
  document.markAreas(0, [[0, 0, 842, 595]]);
  document.applyRedacts();
  document.duplicateSlide(0);
  document.runAction(0, () => document.information.Core.setProps({ title: 'New' }));
  const saved = await savePdf(document, bytes);
  // A file need not have said anything about itself.
  const silent = Uint8Array.from(
    Buffer.from(Buffer.from(bytes).toString('latin1').replace('/Info', '/None'), 'latin1'),
  );
  // The same changes are saved over a file whose trailer has no /Info. The name put in its place
  // has as many letters, because the table at the end of the file counts bytes.
  expect((await readPdf(await savePdf(document, silent))).getInfo().Title).toBe('New');
  expect(await texts(saved)).toEqual(['', '', '', 'other', 'one']);
  expect((await readPdf(saved)).getInfo().Title).toBe('New');
  // One page was deleted and the other blacked out. The field on the deleted page says its words,
  // too, and has to go with it.
  expect(unpacked(saved)).not.toMatch(/two gone|three/);
  // The new page takes the width of the turned one before it. The inserted page and the last one
  // keep their own.
  expect((await readPdf(saved)).getSizes().map(({ width }) => width)).toEqual([842, 842, 842, 595, 595]);
});

test('the headings of a page go with it, but for those with others below them', async () => {
  // The parent 4 is the root of the list. Page 11 is the one that will be deleted, and page 13
  // stays.
  const heading = (title: string, page: number, more: string): string =>
    `<< /Title (${title}) /Parent 4 0 R /Dest [${page} 0 R /Fit] ${more} >>`;
  // These are objects 4 to 9. Part and Secret lead to the deleted page, End and Chapter to the
  // other one. The last heading leads to a place by its name, which the tree of names in the
  // catalogue resolves to page 11, so a search for direct references would miss it.
  const outlines = [
    '<< /Type /Outlines /First 5 0 R /Last 9 0 R /Count 5 >>',
    heading('Part', 11, '/Next 6 0 R /First 8 0 R /Last 8 0 R /Count 1'),
    heading('Secret', 11, '/Prev 5 0 R /Next 7 0 R'),
    heading('End', 13, '/Prev 6 0 R /Next 9 0 R'),
    '<< /Title (Chapter) /Parent 5 0 R /A << /S /GoTo /D [13 0 R /Fit] >> >>',
    '<< /Title (Secret name) /Parent 4 0 R /Prev 7 0 R /A << /S /GoTo /D (first) >> >>',
  ];
  const bytes = madeDocument(
    [{ lines: ['one'] }, { lines: ['two'] }],
    outlines,
    '/Outlines 4 0 R /Names << /Dests << /Names [(first) << /D [11 0 R /Fit] >>] >> >>',
  );
  const document = await openPdf(bytes);
  document.deleteSlide(0);
  const saved = await savePdf(document, bytes);
  expect(unpacked(saved)).not.toContain('Secret');
  const { pdfium, document: read } = await readPdf(saved);
  // Goes down before it goes on, so a heading is followed by those below it. The call with 0 gives
  // the top of the list.
  const titles = (above: number): unknown[] => {
    const found: unknown[] = [];
    for (let next = pdfium.api.FPDFBookmark_GetFirstChild(read, above); next; ) {
      const heading = next;
      found.push(
        pdfium.textOf((buffer, size) => pdfium.api.FPDFBookmark_GetTitle(heading, buffer, size)),
        ...titles(heading),
      );
      next = pdfium.api.FPDFBookmark_GetNextSibling(read, heading);
    }
    return found;
  };
  // Part leads nowhere now, but stays because Chapter below it leads to a page that is left. Both
  // headings with Secret are gone, and End follows Part, although what stood between them is
  // missing.
  expect(titles(0)).toEqual(['Part', 'Chapter', 'End']);
});

test('fields are filled in by the standard functions: format, check and sums', async () => {
  // Brackets get a backslash, as strings of a PDF stand in brackets themselves:
  // AFRange_Validate(true,0,true,1000) is written with \\( and \\).
  const script = (key: string, text: string): string =>
    `/${key} << /S /JavaScript /JS (${text.replace(/[()]/g, '\\$&')}) >>`;
  const money =
    script('F', 'AFNumber_Format(2,0,0,0,"$",true);') + script('K', 'AFNumber_Keystroke(2,0,0,0,"$",true);');
  const limits = script('V', 'AFRange_Validate(true,0,true,1000);');
  const sum = script('C', 'AFSimple_Calculate("SUM", new Array("a", "b"));');
  // The script of b is none of the standard functions. Its value must count in the sum all the
  // same.
  const bytes = madeDocument([
    {
      annotations: [
        textField('a', '', '72 500 272 520', `/AA << ${money} ${limits} >>`),
        textField('b', '2', '72 480 272 500', `/AA << ${script('K', 'app.alert("never");')} >>`),
        textField('total', '', '72 460 272 480', `/AA << ${money} ${sum} >>`),
      ],
    },
  ]);
  const document = await openPdf(bytes);
  const [first] = document.fields;
  // The three answers differ: format for what is no number, the limits for a number beyond them,
  // and null for one that is taken. The limits are 0 and 1000, so 1001 is refused and 999.5 is
  // not.
  expect(document.fillField(first!, 'x')).toBe('format');
  expect(document.fillField(first!, '1001')).toEqual({ least: 0, greatest: 1000 });
  expect(document.fillField(first!, '999.5')).toBe(null);
  const saved = await savePdf(document, bytes);
  const { fields } = (await readPdf(saved)).getNotes(0);
  // The total is 999.5 + 2 = 1001.5. The value stays a plain number that can be reckoned with, and
  // only the look below has the sign, the comma and two decimals.
  expect(fields.map(({ value }) => value)).toEqual(['999.5', '2', '1001.5']);
  expect(unpacked(saved)).toMatch(/\(\$1,001\.50\) Tj/);
  document.clearFilling();
  // The sum of two empty fields is 0, and not empty, as it was before anything was filled in.
  expect(document.fields.map(({ value }) => value)).toEqual(['', '', '0']);
  // One step brings back what was cleared, and one takes back the 999.5. The total goes with them
  // and needs no step of its own.
  document.Document_Undo();
  document.Document_Undo();
  expect(document.fields.map(({ value }) => value)).toEqual(['', '2', '']);
});

test('a look that another program has left to others shows the value with its format', async () => {
  // This field has a value, but no look in the file. One has to be made, and its format must come
  // from the script.
  const money = '/AA << /F << /S /JavaScript /JS (AFNumber_Format\\(2,0,0,0,"$",true\\);) >> >>';
  const file = await readPdf(madeDocument([{ annotations: [textField('rent', '1250.5', '72 500 272 520', money)] }]));
  expect(file.getNotes(0).fields[0]).toMatchObject({ value: '1250.5' });
  expect(unpacked(file.write())).toMatch(/\(\$1,250\.50\) Tj/);
});

test('a filled form asks nobody any more to make the look of its fields anew', async () => {
  const form = '/AcroForm << /Fields [4 0 R] /DR << /Font << /Helv 3 0 R >> >> /NeedAppearances true >>';
  const money = '/AA << /F << /S /JavaScript /JS (AFNumber_Format\\(2,0,0,0,"$",true\\);) >> >>';
  const rent = textField('rent', '', '72 500 272 520', money);
  // The field is object 4 and listed by hand, in the page as well as in the form, because this
  // test brings a form of its own. Its entry /NeedAppearances asks a viewer to draw the fields
  // itself, which would replace the look made here.
  const bytes = madeDocument([{ entries: '/Annots [4 0 R]' }], [rent], form);
  const document = await openPdf(bytes);
  document.fillField(document.fields[0]!, '1250.5');
  const saved = unpacked(await savePdf(document, bytes));
  expect(saved).toMatch(/\(\$1,250\.50\) Tj/);
  expect(saved).not.toContain('NeedAppearances');
});

test('fields of one name beside each other say the same, and hidden ones stay as they are', async () => {
  // The third field is hidden and lies on the same place as the first one, so only its flag tells
  // them apart.
  const annotations = [
    textField('name', '', '72 500 272 520'),
    textField('name', '', '72 480 272 500'),
    textField('version', 'V7', '72 500 272 520').replace('/F 4', '/F 2'),
  ];
  const bytes = madeDocument([{ annotations }]);
  const document = await openPdf(bytes);
  // The place is in millimetres: 40 and 115 are about 113 and 326 points. That is within the first
  // field, which lies at 322 to 342 from the top.
  const field = document.findField(40, 115, 0)!;
  expect(field.GetFullName()).toBe('name');
  document.fillField(field, 'Ann');
  const saved = unpacked(await savePdf(document, bytes));
  // Both fields of the name have the value, and both have a look that shows it. One without the
  // other would show something different in other programs.
  expect(saved.match(/\/V\s*\(Ann\)/g)).toHaveLength(2);
  expect(saved.match(/\(Ann\) Tj/g)).toHaveLength(2);
  expect(document.getFillingFields()).toHaveLength(2);
  // Clearing leaves V7 alone: nobody can see that field, so nobody could fill it in again.
  document.clearFilling();
  expect(document.fields.map(({ value }) => value)).toEqual(['', '', 'V7']);
});

test('sums follow from sums below them and from groups, and from the fields of their own copy of the form', async () => {
  // The names come with their quotes, as the script takes them as an array.
  const sum = (names: string): string =>
    `/AA << /C << /S /JavaScript /JS (AFSimple_Calculate\\("SUM", new Array\\(${names}\\)\\);) >> >>`;
  // The group is object 4. It has no place on the page and only gives its name to its kids, 9 and
  // 10, which are then called part.a and part.b.
  const group = '<< /T (part) /FT /Tx /Kids [9 0 R 10 0 R] >>';
  const kid = (name: string, y: number): string =>
    `<< /Type /Annot /Subtype /Widget /Parent 4 0 R /T (${name}) /Rect [72 ${y} 272 ${y + 20}] /DA (/Helv 12 Tf 0 g) /F 4 >>`;
  const form = madeDocument(
    [
      {
        annotations: [
          textField('all', '', '72 600 272 620', sum('"more", "parts"')),
          textField('more', '', '72 560 272 580'),
          textField('parts', '', '72 520 272 540', sum('"part"')),
          kid('a', 480),
          kid('b', 440),
        ],
      },
    ],
    [group],
  );
  const document = await openPdf(form);
  // The form comes into itself, so every name is there twice. The names of the copy get _2, for a
  // group at the group and not at its kids: part_2.a. The scripts of the copy have to follow, or
  // both forms would add up the same fields.
  await document.insertFile(form);
  const fill = (key: string, value: string) => document.setFormsData([{ key, value }]);
  const valuesIn = (one: CPDFDoc) => one.getFormsData().map(({ key, value }) => `${key} ${value}`);
  fill('part.a', '1');
  fill('part_2.b', '10');
  fill('more_2', '100');
  // In the first form, part.a gives 1 to parts and so to all. In the second, part_2.b gives 10 to
  // parts_2, and with 100 from more_2 that is 110. Nothing crosses from one to the other.
  const all = ['all 1', 'more ', 'parts 1', 'part.a 1', 'part.b '];
  const others = ['all_2 110', 'more_2 100', 'parts_2 10', 'part_2.a ', 'part_2.b 10'];
  expect(valuesIn(document)).toEqual([...all, ...others]);
  const again = await openPdf(await savePdf(document, form));
  expect(valuesIn(again)).toEqual([...all, ...others]);
  // After saving, the sums must still find their fields: parts_2 becomes 1010, and with 100 that
  // is 1110.
  again.setFormsData([{ key: 'part_2.a', value: '1000' }]);
  expect(valuesIn(again).filter((value) => value.startsWith('all'))).toEqual(['all 1', 'all_2 1110']);
});

test.each([
  ['above itself', 4],
  ['missing', 99],
])('a form whose group is %s comes into another file, and is saved there', async (_name, above) => {
  // The group always names itself as its parent. In the first case the field hangs on it, and
  // going up from there without remembering the way would not end. In the second case the field
  // names object 99, which doesn't exist.
  const kid = textField('a', '1', '72 500 272 520', `/Parent ${above} 0 R`);
  const form = madeDocument([{ annotations: [kid] }], ['<< /T (part) /FT /Tx /Parent 4 0 R /Kids [9 0 R] >>']);
  const document = await openPdf(form);
  await document.insertFile(form);
  const saved = await openPdf(await savePdf(document, form));
  expect(saved.fields.map(({ value }) => value)).toEqual(['1', '1']);
});

test('what is chosen is saved as the file names it, also where several things are', async () => {
  const choice = (name: string, more: string): string =>
    `<< /Type /Annot /Subtype /Widget /FT /Ch /T (${name}) /Rect [72 500 272 560] /DA (/Helv 12 Tf 0 g) /F 4 ${more} >>`;
  // Each choice is a pair: what the file stores, and what people read.
  const options = '/Opt [[(FR) (France)] [(ES) (Spain)] [(PE) (Peru)]]';
  // The flags are bits of /Ff: 1 << 21 allows several choices, 1 << 17 makes a list that opens,
  // and 1 << 18 lets people type something else. The last field has none of them.
  const bytes = madeDocument([
    {
      annotations: [
        choice('several', `/Ff ${1 << 21} /V [(FR) (PE)] ${options}`),
        choice('one', `/Ff ${1 << 17} /V (ES) ${options}`),
        choice('typed', `/Ff ${(1 << 17) | (1 << 18)} ${options}`),
        choice('list', `/V (FR) ${options}`),
      ],
    },
  ]);
  const document = await openPdf(bytes);
  // Fields answer with words and not with codes. Several choices are parted by line breaks, so FR
  // and PE become France and Peru on two lines.
  expect(document.fields.map(({ value }) => value)).toEqual(['France\nPeru', 'Spain', '', 'France']);
  const values = ['Spain\nPeru', 'France', 'Elsewhere', ''];
  for (const [index, value] of values.entries()) document.fillField(document.fields[index]!, value);
  const saved = await savePdf(document, bytes);
  expect((await readPdf(saved)).getNotes(0).fields.map(({ value }) => value)).toEqual(values);
  // In the file, the words are codes again, and several of them are an array. Elsewhere has no
  // code, since it was typed, and is stored as it is.
  for (const stored of [/\/V\s*\[\s*\(ES\)\s*\(PE\)\s*\]/, /\/V\s*\(FR\)/, /\/V\s*\(Elsewhere\)/])
    expect(unpacked(saved)).toMatch(stored);
});

test('sums are made of the prices that the file has for what people choose', async () => {
  // PRD multiplies. The codes of the choices are the prices: two adults are 2 * 25 = 50.
  const sum = '/AA << /C << /S /JavaScript /JS (AFSimple_Calculate\\("PRD", "who, count"\\);) >> >>';
  const choice = `<< /Type /Annot /Subtype /Widget /FT /Ch /Ff ${1 << 17} /T (who) /Opt [[(25) (Adults)] [(12) (Up to 14)]] /V (25) /Rect [72 500 272 560] /DA (/Helv 12 Tf 0 g) /F 4 >>`;
  const fields = [choice, textField('count', '', '72 400 272 420'), textField('sum', '', '72 300 272 320', sum)];
  const document = await openPdf(madeDocument([{ annotations: fields }]));
  document.fillField(document.fields[1]!, '2');
  expect(document.fields[2]!.value).toBe('50');
  // The word for the second choice has a number in it as well. The sum must take the code, 2 * 12
  // = 24, and not the 14 that people read.
  document.fillField(document.fields[0]!, 'Up to 14');
  expect(document.fields[2]!.value).toBe('24');
});

test('fields of a file whose owner forbids something keep their names and words in another file', async () => {
  const choice =
    '<< /Type /Annot /Subtype /Widget /FT /Ch /T (who) /Opt [[(25) (Adults)]] /V (25) /Rect [72 500 272 560] /DA (/Helv 12 Tf 0 g) /F 4 >>';
  const sum = '/AA << /C << /S /JavaScript /JS (AFSimple_Calculate\\("SUM", "who"\\);) >> >>';
  const form = madeDocument([{ annotations: [choice, textField('sum', '', '72 300 272 320', sum)] }]);
  const document = await openPdf(form);
  // Rights of 0 allow nothing, and the file is encrypted for that. The check below shows it: the
  // word Adults can't be found in the bytes any more.
  const locked = await changePdf(await Pdfium.load(), form, document.Viewer.Save(), { rights: 0 });
  expect(unpacked(locked)).not.toContain('Adults');
  await document.insertFile(locked);
  const saved = await openPdf(await savePdf(document, form));
  // Sums are made anew from what was saved. Both come to 25, so codes and names have been
  // decrypted on their way into the other file, and each sum finds the choice of its own form.
  saved.calculateFields();
  expect(saved.getFormsData().map(({ key, value }) => `${key} ${value}`)).toEqual([
    ...['who Adults', 'sum 25'],
    ...['who_2 Adults', 'sum_2 25'],
  ]);
});

test('who fills in a form before all its pages are read gets the same sums', async () => {
  const sum = '/AA << /C << /S /JavaScript /JS (AFSimple_Calculate\\("SUM", "a, b"\\);) >> >>';
  const first = [textField('a', '', '72 500 272 520'), textField('sum', '', '72 400 272 420', sum)];
  const next = [textField('a', '', '72 500 272 520'), textField('b', '5', '72 400 272 420')];
  // The document is opened step by step here, so that the fields of the first page are known while
  // those of the second are not. It needs a history of its own before anything is filled in.
  const document = new CPDFDoc();
  setHistory(new CHistory(document));
  await document.open(madeDocument([{ annotations: first }, { annotations: next }]), library);
  await document.loadFieldsOf({ file: 0, index: 0 });
  document.fillField(document.fields[0]!, '1');
  await document.loadFields();
  // The second page has another field a and the field b. Now a gets its value there, too, and the
  // sum becomes 1 + 5 = 6.
  document.spreadFilled();
  expect(document.fields.map(({ value }) => value)).toEqual(['1', '6', '1', '5']);
  // What goes with its page counts no more.
  document.deleteSlide(1);
  document.fillField(document.fields[0]!, '2');
  // With its page, b is gone, so the sum is 2 and not 7.
  expect(document.fields[1]!.value).toBe('2');
});

test('people see the words of what they have chosen, and not its code', async () => {
  const choice = `<< /Type /Annot /Subtype /Widget /FT /Ch /Ff ${1 << 17} /T (class) /Opt [[(1) (one)] [(2) (two)]] /V (1) /Rect [72 500 272 520] /DA (/Helv 12 Tf 0 g) /F 4 >>`;
  const bytes = madeDocument([{ annotations: [choice] }]);
  const document = await openPdf(bytes);
  document.fillField(document.fields[0]!, 'two');
  const saved = unpacked(await savePdf(document, bytes));
  // The look shows the word, the value has the code, and the code must not be drawn anywhere.
  expect([/\(two\) Tj/, /\(2\) Tj/, /\/V\s*\(2\)/].map((part) => part.test(saved))).toEqual([true, false, true]);
});

test('each button of a group knows the chosen one, also of a file that somebody has saved', async () => {
  // The name of a look is the state that the button stands for, besides /Off. Both buttons share
  // one empty look, as only the states matter here.
  const button = (name: string, look: string): string =>
    `<< /Type /Annot /Subtype /Widget /FT /Btn /Parent 4 0 R /AS /${look} /Rect [72 600 92 620] /F 4 /AP << /N << /${name} 5 0 R /Off 5 0 R >> >> >>`;
  // The flags 49154 are 32768 for buttons of which one is chosen, 16384 so that a chosen one can't
  // be switched off by pressing it, and 2 for a field that must be filled in.
  const group = '<< /FT /Btn /Ff 49154 /T (kind) /V /ill /Kids [7 0 R 8 0 R] >>';
  const look = { dictionary: '/Type /XObject /Subtype /Form /BBox [0 0 20 20]', stream: '' };
  let bytes: Uint8Array = madeDocument([{ annotations: [button('hurt', 'Off'), button('ill', 'ill')] }], [group, look]);
  // Each round begins with the file that the last one saved. The first finds ill, the second hurt
  // and the third ill again, which fails if a button keeps an old state.
  for (const next of ['hurt', 'ill', '']) {
    const document = await openPdf(bytes);
    const [{ value } = { value: null }] = document.getFormsData();
    expect([value, document.getMissingField()]).toEqual([next === 'ill' ? 'hurt' : 'ill', null]);
    document.setFormsData([{ key: 'kind', value: next }]);
    bytes = await savePdf(document, bytes);
  }
  // The last round has chosen nothing, and as the group must be filled in, it is missing now.
  expect((await openPdf(bytes)).getMissingField()).not.toBeNull();
});

test('pages of another file bring their fields along, which have values of their own', async () => {
  const own = madeDocument([{ annotations: [textField('name', '', '72 500 272 520')] }]);
  // The two kids have no names. They are two places of the one field that stands above them, which
  // is why the data of the form has it once and the page has it twice.
  const parent = '<< /T (more) /FT /Tx /Kids [7 0 R 8 0 R] >>';
  const kid = (y: number): string =>
    `<< /Type /Annot /Subtype /Widget /Parent 4 0 R /Rect [72 ${y} 272 ${y + 20}] /DA (/Helv 12 Tf 0 g) /F 4 >>`;
  const other = madeDocument(
    [{ annotations: [textField('name', 'old', '72 500 272 520'), kid(400), kid(300)] }, { lines: ['last'] }],
    [parent],
  );
  const document = await openPdf(own);
  await document.insertFile(other);
  // Only the name that is taken already gets a number. The other one comes as it was, and so does
  // the value that was filled in.
  expect(document.getFormsData().map(({ key, value }) => [key, value])).toEqual([
    ['name', ''],
    ['name_2', 'old'],
    ['more', ''],
  ]);
  document.setFormsData([
    { key: 'name', value: 'Ann' },
    { key: 'name_2', value: 'Bob' },
    { key: 'more', value: 'text' },
  ]);
  const saved = await savePdf(document, own);
  const read = await readPdf(saved);
  const valuesOn = (page: number): string[][] => read.getNotes(page).fields.map(({ name, value }) => [name, value]);
  expect([valuesOn(0), valuesOn(1)]).toEqual([
    [['name', 'Ann']],
    [
      ['name_2', 'Bob'],
      ['more', 'text'],
      ['more', 'text'],
    ],
  ]);
  // The form lists three fields: the kids are reached through their parent and must not stand
  // there themselves.
  expect(unpacked(saved)).toMatch(/\/Fields\[(?:\s*\d+ 0 R){3}\s*\]/);
  // This covers the field at 500 to 520, which is name_2. The two places of the other field lie
  // further down and keep their text.
  document.markAreas(1, [[72, 322, 272, 342]]);
  document.applyRedacts();
  const blackened = unpacked(await savePdf(document, own));
  expect([blackened.includes('Bob'), blackened.includes('(text)')]).toEqual([false, true]);
  // Four steps lead back over the black areas, their marking, the values and the inserted file.
  // What is left is the one field of the first file.
  for (let step = 0; step < 4; step++) document.Document_Undo();
  expect(document.getFormsData()).toHaveLength(1);
});

test('a new table has lines, and drawings that show nothing leave nothing in the file', async () => {
  const bytes = madeDocument([{ lines: ['text'] }]);
  const document = await openPdf(bytes);
  document.AddTable(2, 2);
  const { graphicObject: table } = document.pdfPages[0]!.cSld.spTree[0] as unknown as CGraphicFrame;
  expect(table!.GetRow(0)!.Get_Cell(0)!.Get_Borders().Top.Value).not.toBe(border_None);
  // Eight bytes are what packing makes of nothing. They are searched for in the file, to tell
  // whether the empty content of a drawing was put there.
  const packed = deflateSync('').toString('latin1');
  // The objects are numbered from 1 in their order, which gives a page whose content is just that
  // empty stream.
  const drawn = madePdf([
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R >>',
    { dictionary: '/Filter /FlateDecode', stream: packed },
    '<< >>',
  ]);
  expect(unpacked(await savePdf(document, bytes, drawn))).not.toContain(packed);
});

test('a field that is signed by hand does not hide that behind its ground', async () => {
  const look = (y: number): string => textField(`at ${y}`, '', `100 ${y} 300 ${y + 40}`, '/MK << /BG [0.25 0.5 1] >>');
  const bytes = madeDocument([{ annotations: [look(600), look(500)] }]);
  const document = await openPdf(bytes);
  document.AddTable(1, 1);
  // The line goes from 120, 610 to 200, 630 and so lies in the first field, from 600 to 640. The
  // second one, 100 points below, has nothing drawn on it.
  const drawn = madeDocument([{ content: '120 610 m 200 630 l S' }]);
  const saved = Buffer.from(await savePdf(document, bytes, drawn)).toString('latin1');
  // One ground is left, that of the field without a drawing. In the other, the ground would lie
  // over the line, as fields are painted above the page.
  expect([...saved.matchAll(/\/BG ?\[/g)]).toHaveLength(1);
});

test('a comb keeps the lines between its letters, and its value stays as it is', async () => {
  // The flag 16777216 is 1 << 24: each letter has a box of the same width, and /MaxLen says how
  // many there are.
  const look = '/Ff 16777216 /MaxLen 5 /MK << /BC [1 0 0] >> /BS << /W 1 /S /S >>';
  const file = await readPdf(madeDocument([{ annotations: [textField('comb', '', '72 640 272 660', look)] }]));
  // What is shown differs from the value: the dash takes a box, but is no part of what the field
  // says.
  file.setField(0, 0, { value: '345', shown: '3-45', alignment: 0, flags: 1 << 24 });
  const saved = file.write();
  // Five boxes have four lines between them, and each one ends with an l on a row of its own.
  expect(unpacked(saved).match(/^[\d.]+ [\d.]+ l$/gm)).toHaveLength(4);
  expect(unpacked(saved)).toMatch(/\(-\) Tj/);
  expect((await readPdf(saved)).getNotes(0).fields[0]!.value).toBe('345');
});

test('names keep all their letters in a field, also those of other parts of Europe', async () => {
  const bytes = madeDocument([{ annotations: [textField('name', '', '72 640 372 660')] }]);
  const file = await readPdf(bytes);
  const value = 'Dvořák „Łucja“ Γεωργίου Иван';
  file.setField(0, 0, { value, shown: value, alignment: 0, flags: 0 });
  const saved = await readPdf(file.write());
  expect(saved.getNotes(0).fields[0]!.value).toBe(value);
  const { api } = saved.pdfium;
  // Flattening makes the look of the field a part of the page, so its letters can be read as text.
  // The answer 1 means that it was done.
  expect(api.FPDFPage_Flatten(saved.page(0)!, 0)).toBe(1);
  // The page was loaded before it changed. Closing it makes the next call read it anew.
  saved.closePage(0);
  // All letters come back. Only the quotes are written with simpler signs in the look, while the
  // value above keeps them.
  expect(saved.getText(0).trim()).toBe('Dvořák ,,Łucja" Γεωργίου Иван');
});

test('what the library cannot write is painted into a field, in its colors and on its ground', async () => {
  // Stands in for the canvas of a browser, which the tests don't have. It writes nothing and
  // answers with fixed colors, so the dots can be told exactly.
  class Surface {
    constructor(
      readonly width: number,
      readonly height: number,
    ) {}
    getContext() {
      const getImageData = () => {
        const data = new Uint8ClampedArray(4 * this.width * this.height);
        // A green bar at the left, and a red one beside it.
        for (let at = 0; at < data.length; at += 4) {
          // The left quarter is green and the next one red. The right half keeps its zeros, which
          // are transparent, so the ground of the field has to be seen there.
          const part = ((at / 4) % this.width) / this.width;
          if (part < 0.5) data.set(part < 0.25 ? [0, 255, 0, 255] : [255, 0, 0, 255], at);
        }
        return { data };
      };
      return { measureText: () => ({ width: 1 }), fillText() {}, fillRect() {}, getImageData };
    }
  }
  vi.stubGlobal('OffscreenCanvas', Surface);
  // The second sign needs two units of UTF-16. Taking the text apart unit by unit would break it.
  const value = '李 😀';
  // Strings of a PDF that begin with FEFF have the higher byte first, so the bytes of each pair
  // are swapped.
  const written = `<FEFF${Buffer.from(value, 'utf16le').swap16().toString('hex')}>`;
  const fields = [
    ['', 0],
    ['/MK << /BG [0 0 1] >>', 0],
    // Where each letter has a box, the lines between them stay.
    ['/MaxLen 4 /MK << /BC [0 0 0] >> /BS << /W 1 /S /S >>', 1 << 24],
    [`/FT /Ch /Opt [${written} (other)]`, 0],
  ] as const;
  for (const [look, flags] of fields) {
    const open = (more = ''): ReturnType<typeof readPdf> => {
      const field = textField('name', '', '72 640 372 660', `/Ff ${flags} ${look} ${more}`);
      return readPdf(madeDocument([{ annotations: [field] }]));
    };
    const file = await open();
    file.setField(0, 0, { value, shown: value, alignment: 0, flags });
    // Who has filled in a form may have left its look to whoever opens it.
    for (const saved of [await readPdf(file.write()), await open(`/V ${written}`)]) {
      expect(saved.getNotes(0).fields[0]!.value).toBe(value);
      const seen = saved.render(0, 595, 842)!;
      const colorAt = (x: number, y: number): number[] => [...seen.subarray(4 * (595 * y + x), 4 * (595 * y + x) + 3)];
      const ground = look.includes('/BG') ? [0, 0, 255] : [255, 255, 255];
      // The field is 300 points wide from 72 on. The green ends at 147 and the red at 222, so the
      // three places lie in one part each, and 192 is the middle of its height.
      expect([90, 180, 300].map((x) => colorAt(x, 192))).toEqual([[0, 255, 0], [255, 0, 0], ground]);
      // Four boxes of 75 points have their last line at 72 + 225 = 297. Depending on how it is
      // rounded, it darkens one of two dots, so the darker one counts.
      if (flags) expect(Math.min(...[296, 297].map((x) => colorAt(x, 192)[0]!))).toBeLessThan(128);
    }
  }
  vi.unstubAllGlobals();
});

test('a file that breaks off shows the pages that came, wherever it says what they are', async () => {
  const plain = madeDocument(['one', 'two', 'three'].map((line) => ({ lines: [line] })));
  const contents = ['one', 'two'].map((line) => ({
    dictionary: '',
    stream: `BT /F1 12 Tf 72 300 Td (${line}) Tj ET`,
  }));
  const font = '<< /Font << /F1 << /Type /Font /Subtype /Type1 /BaseFont /Helvetica >> >> >>';
  const page = (content: number): string =>
    `<< /Type /Page /Parent 11 0 R /Contents ${content} 0 R /MediaBox [0 0 300 400] /Resources ${font} >>`;
  // The pages stand before the tree that they hang on, or in a packed stream together with it.
  const withoutTree = madePdf([...contents, page(1), page(2), 'null']);
  const tree = `<< /Type /Pages /Kids [12 0 R 13 0 R] /Count 2 /Resources ${font} /MediaBox [0 0 300 400] >>`;
  // These pages have neither size nor fonts. They take both from the tree, which can be found only
  // by unpacking the stream.
  const leaf = (content: number): string => `<< /Type /Page /Parent 11 0 R /Contents ${content} 0 R >>`;
  const packed = ['<< /Type /Catalog /Pages 11 0 R >>', tree, leaf(2), leaf(1)];
  // Each place is the length of all that stands before the object, as nothing parts them.
  const places = packed.map((_, index) => packed.slice(0, index).join('').length);
  // The head of the stream has pairs of number and place, here for the objects 10 to 13. The entry
  // /First says where the objects begin, which is the length of that head.
  const numbers = places.map((place, index) => `${10 + index} ${place} `).join('');
  const withPacked = madePdf([
    ...contents,
    {
      dictionary: `/Type /ObjStm /N 4 /First ${numbers.length} /Filter /FlateDecode`,
      stream: deflateSync(numbers + packed.join('')).toString('latin1'),
    },
  ]);
  // Cut at xref, a file has all its objects, but no table of them. Cut within the word three, it
  // has lost the end of the third page. The last case turns the order round: the tree names the
  // page with the second text first, and that counts more than where the texts stand.
  for (const [bytes, end, shown] of [
    [plain, 'xref', ['one', 'two', 'three']],
    [plain, 'ree) Tj', ['one', 'two']],
    [withoutTree, 'xref', ['one', 'two']],
    [withPacked, 'xref', ['two', 'one']],
  ] as const) {
    const file = bytes.slice(0, Buffer.from(bytes).indexOf(end));
    // The library must refuse the file first; otherwise nobody would ask for it to be built anew.
    await expect(readPdf(file)).rejects.toThrow('damaged');
    expect(await texts(rebuildPdf(file)!)).toEqual(shown);
  }
  // Twenty bytes have no page, and null says that nothing can be saved.
  expect(rebuildPdf(plain.slice(0, 20))).toBe(null);
});

test('links of drawings lead from a turned page to the web and to another page', async () => {
  // The first page is seen 842 wide and 595 high, and the drawings come on a page of just that
  // size, which is not turned itself.
  const bytes = madeDocument([{ entries: '/Rotate 90' }, {}]);
  const document = await openPdf(bytes);
  document.AddTable(1, 1);
  const link = (y: number, more: string): string =>
    `<< /Type /Annot /Subtype /Link /Rect [100 ${y} 200 ${y + 20}] ${more} >>`;
  const drawn = madeDocument([
    {
      size: [842, 595],
      lines: ['More'],
      annotations: [
        link(495, '/A << /S /URI /URI (https://example.org/) >> /Contents (Tip)'),
        link(395, '/A << /S /GoTo /D [1 /Fit] >>'),
      ],
    },
    {},
  ]);
  const file = await readPdf(await savePdf(document, bytes, drawn));
  // Places count from the top of the page as it is seen: 495 to 515 from below becomes 80 to 100.
  // A link to the web gives its address, and one within the file the index of the page.
  expect(file.getLinks(0)).toEqual([
    { rect: [100, 80, 200, 100], target: 'https://example.org/', tip: 'Tip' },
    { rect: [100, 180, 200, 200], target: 1, tip: '' },
  ]);
});

test('the form that a drawn note needs for its font is a whole one', async () => {
  const note =
    '<< /Type /Annot /Subtype /FreeText /Rect [72 600 272 640] /Contents (Free) /DA (/Helv 12 Tf 0 g) /F 4 >>';
  const bytes = madeDocument([{ annotations: [note] }]);
  const document = await openPdf(bytes);
  // The area lies away from the note. It is there to make the page change, so that it is written
  // anew.
  document.markAreas(0, [[10, 10, 20, 20]]);
  document.applyRedacts();
  expect(unpacked(await savePdf(document, bytes))).toMatch(/\/Fields ?\[/);
});

test('a part of a page is painted as it is seen in all of it', async () => {
  const file = await readPdf(madeDocument([{ lines: ['some text', 'and more of it'], entries: '/Rotate 90' }]));
  // Twice the size of the turned page, 842 by 595.
  const [width, height] = [1684, 1190];
  const part = { x: 1400, y: 100, columns: 200, rows: 300 };
  const all = file.render(0, width, height)!;
  const rows = Array.from({ length: part.rows }, (_, row) => 4 * ((part.y + row) * width + part.x));
  const seen = rows.flatMap((start) => [...all.subarray(start, start + 4 * part.columns)]);
  // The text lies at the right edge of the turned page. Without a dark dot in the part, two empty
  // pictures would be compared and say nothing.
  expect(seen.includes(0)).toBe(true);
  expect([...file.render(0, width, height, part)!]).toEqual(seen);
});

async function remarksOf(document: CPDFDoc): Promise<ShownRemark[]> {
  // Reading begins here and isn't waited for, so the remarks are asked for until there are some.
  // On a page without remarks this would run out of time.
  document.loadLinks({ file: 0, index: 0 });
  await expect.poll(() => document.remarksOf(0).length).toBeGreaterThan(0);
  return document.remarksOf(0);
}

test('remarks say who wrote them, and nothing once their place is black', async () => {
  const place = '/Rect [72 600 92 620]';
  const bytes = madeDocument([
    {
      annotations: [
        `<< /Type /Annot /Subtype /Text ${place} /Contents (Really?) /T (Ann) >>`,
        `<< /Type /Annot /Subtype /Popup ${place} /Contents (Really?) >>`,
        '<< /Type /Annot /Subtype /FreeText /Rect [72 500 92 520] /Contents (Seen as it is) >>',
      ],
    },
  ]);
  const document = await openPdf(bytes);
  document.loadLinks({ file: 0, index: 0 });
  const said = (): string[] => document.remarksAt(28, 82, 0).map((remark) => remark.said);
  // The place is in millimetres, about 79 and 232 points, and so within the note. Its window has
  // the same text, but counts only once, and what is written on the page itself is no remark.
  await expect.poll(said).toEqual(['Ann: Really?']);
  document.markAreas(0, [[60, 200, 100, 260]]);
  document.applyRedacts();
  expect(said()).toEqual([]);
});

test('people mark words and say something of them, say it otherwise, and take remarks away', async () => {
  // The annotations are objects 5 to 8: the window of the first is 7, and the answer points to 5.
  const note = (text: string, more = ''): string =>
    `<< /Type /Annot /Subtype /Text /Rect [72 600 92 620] /Contents (${text}) ${more} >>`;
  // The first has a window, and the last answers it.
  const annotations = [
    note('First', '/Popup 7 0 R'),
    note('Second', '/T (Bob) /RC (<body><p>Second</p></body>)'),
    '<< /Type /Annot /Subtype /Popup /Rect [99 600 199 700] /Parent 5 0 R >>',
    note('Answer', '/IRT 5 0 R'),
  ];
  const bytes = madeDocument([{ lines: ['Pay 10 by May'], annotations }]);
  const document = await openPdf(bytes);
  const page = { file: 0, index: 0 };
  document.loadLinks(page);
  await document.readLetters(page);
  // Three and not four, as the window is no remark.
  await expect.poll(() => document.remarksOf(0).length).toBe(3);
  const said = (): string[] => document.remarksOf(0).map((remark) => remark.said);
  const saved = async (): Promise<string[]> => {
    const file = await readPdf(await savePdf(document, bytes));
    return file.getRemarks(0).map((remark) => remark.said);
  };
  // Words are selected, and they have no remark yet, so a new one is made. The same call later
  // changes the one that those words have by then.
  document.selection.selectAll();
  document.changeRemark('Too late', 'Ann');
  expect(await saved()).toEqual(['First', 'Bob: Second', 'Answer', 'Ann: Too late']);
  const later = await savePdf(document, bytes);
  document.selection.selectAll();
  expect(document.getCurrentRemark()?.text).toBe('Too late');
  document.changeRemark('Fine', 'Ann');
  // Takes the first remark, or null if there are none. With null as its new text, the remark goes,
  // and with it its window and its answer.
  [document.pressedRemark = null] = document.remarksOf(0);
  document.changeRemark(null, 'Ann');
  expect([said(), await saved()]).toEqual([
    ['Bob: Second', 'Ann: Fine'],
    ['Bob: Second', 'Ann: Fine'],
  ]);
  expect(unpacked(await savePdf(document, bytes))).not.toMatch(/First|Answer|Popup/);
  [document.pressedRemark = null] = document.remarksOf(0);
  // The remark is changed by the one who wrote it, so it gets a new text instead of an answer. Its
  // text with markup, in /RC, must not keep the old words, either.
  document.changeRemark('Third', 'Bob');
  expect([said(), await saved()]).toEqual([
    ['Bob: Third', 'Ann: Fine'],
    ['Bob: Third', 'Ann: Fine'],
  ]);
  expect(unpacked(await savePdf(document, bytes))).not.toMatch(/Second/);
  document.pressedRemark = document.remarksOf(0).at(-1)!;
  // Making, changing, taking away and changing again are four steps. After them, the pressed
  // remark is one that the page doesn't have any more, and taking it away must do nothing.
  for (let step = 0; step < 4; step++) document.Document_Undo();
  // What was pressed is gone.
  document.changeRemark(null, 'Ann');
  expect(await saved()).toEqual(['First', 'Bob: Second', 'Answer']);
  // So is what the file has from here.
  const again = await openPdf(later);
  again.changeKnownRemark((await remarksOf(again)).at(-1)!, null, { author: 'Ann', time: '' });
  expect(unpacked(await savePdf(again, later))).not.toMatch(/Too late/);
});

test('words below a remark, and those around a remarked word, get remarks of their own', async () => {
  // The mark lies over the first word, 72 to 108, and from 60 to 85 from the top. That reaches a
  // little into the second line, which matters for what is pressed there.
  const mark = '/Type /Annot /Subtype /Highlight /QuadPoints [72 782 108 782 72 757 108 757] /F 4';
  const annotations = [`<< ${mark} /Rect [72 757 108 782] /T (Ann) /Contents (Too much) >>`];
  const document = await openPdf(madeDocument([{ lines: ['Pay 10 by the first of May', 'or later'], annotations }]));
  await remarksOf(document);
  await document.readLetters({ file: 0, index: 0 });
  const remarkedAt = (to: number, y: number): string | undefined => {
    document.selection.start(0, 60, y);
    document.selection.grow(0, to, y);
    return document.getCurrentRemark()?.text;
  };
  // A selection has a remark only where it fits the marked words. The second one goes on beyond
  // them, and the third lies in the line below.
  expect([remarkedAt(112, 68), remarkedAt(300, 68), remarkedAt(300, 88)]).toEqual(['Too much', undefined, undefined]);
  document.changeRemark('When?', 'Ann');
  remarkedAt(300, 68);
  document.changeRemark('Unclear', 'Ann');
  expect(document.remarksOf(0).map(({ text }) => text)).toEqual(['Too much', 'When?', 'Unclear']);
  // Each can still be reached.
  const pressed = [68, 84, 88].map((y) => pressedOf(document.remarksOf(0), 80, y)?.text);
  expect([remarkedAt(112, 68), ...pressed]).toEqual(['Too much', 'Too much', 'When?', 'When?']);
  expect(pressedOf(document.remarksOf(0), 180, 72)?.text).toBe('Unclear');
});

test('who has something to say to a remark answers it: the remark stays, and whose it is', async () => {
  const mark = '/Type /Annot /Subtype /Highlight /QuadPoints [72 780 172 780 72 760 172 760] /F 4';
  const bytes = madeDocument([
    { lines: ['Pay 10'], annotations: [`<< ${mark} /Rect [72 760 172 780] /T (Bob) /Contents (Too much) >>`] },
  ]);
  const document = await openPdf(bytes);
  const said = (): string[] => document.remarksOf(0).map((remark) => remark.said);
  const press = (at: number): void => void (document.pressedRemark = document.remarksOf(0).at(at)!);
  await remarksOf(document);
  press(0);
  // The remark is by somebody else, so the text becomes an answer. The next change is made to that
  // answer by its own author and only replaces what it says.
  document.changeRemark('I think so, too', 'Ann');
  press(1);
  document.changeRemark('Much too much', 'Ann');
  expect(said()).toEqual(['Bob: Too much', 'Ann: Much too much']);
  const saved = await savePdf(document, bytes);
  const again = await openPdf(saved);
  // The second part is the index of the remark that is answered, or -1 where none is.
  expect((await remarksOf(again)).map((remark) => [remark.said, remark.answered])).toEqual([
    ['Bob: Too much', -1],
    ['Ann: Much too much', 0],
  ]);
  // It lies where the remark does.
  expect(again.remarksAt(30, 25, 0)).toHaveLength(2);
  press(0);
  // An answer without its remark would make no sense, so both go, and none of their words stays in
  // the file.
  document.changeRemark(null, 'Ann');
  expect(said()).toEqual([]);
  expect(unpacked(await savePdf(document, bytes))).not.toMatch(/much/i);
});

test('copies of a page are more places of the same fields, and show what was filled in', async () => {
  const look = { dictionary: '/Type /XObject /Subtype /Form /BBox [0 0 9 9]', stream: '0 0 9 9 re f' };
  // The states are called 0 and 1 and are only places in /Opt, where 0 is red and 1 is blue. The
  // look for a chosen button is a black square, and the one for /Off is empty.
  const button = (state: string, top: number): string =>
    `<< /Type /Annot /Subtype /Widget /FT /Btn /Rect [72 ${top} 92 ${top + 20}] /F 4 /Parent 4 0 R /AP << /N << /${state} 5 0 R /Off 6 0 R >> >> >>`;
  const bytes = madeDocument(
    [{ annotations: [textField('name', '', '72 600 172 620'), button('0', 500), button('1', 400)] }],
    ['<< /FT /Btn /Ff 49152 /T (color) /Opt [(red) (blue)] /Kids [9 0 R 10 0 R] >>', look, { ...look, stream: '' }],
  );
  const document = await openPdf(bytes);
  document.setFormsData([
    { key: 'name', value: 'Ann' },
    { key: 'color', value: 'blue' },
  ]);
  document.duplicateSlide(0);
  document.duplicateSlide(0);
  const file = await readPdf(await savePdf(document, bytes));
  const [first, ...copies] = [0, 1, 2].map((page) => ({
    picture: file.render(page, 150, 210),
    fields: file.getNotes(page).fields.map(({ name, value, exportValue }) => `${name}=${value} ${exportValue}`),
  }));
  expect(first!.fields).toEqual(['name=Ann ', 'color=blue red', 'color=blue blue']);
  // Each copy has the same names, values and words as the first page. New names, such as those for
  // inserted files, would part the copies from the fields. The pictures are left out here and
  // compared dot by dot below.
  for (const copy of copies) expect({ ...copy, picture: 0 }).toEqual({ ...first, picture: 0 });
  for (const { picture } of copies) expect(picture!.every((value, at) => value === first!.picture![at])).toBe(true);
});

test('the description of a file in XML can still be read in the saved one, also where it was packed', async () => {
  const description = { dictionary: '/Type /Metadata /Subtype /XML /Filter /FlateDecode' };
  const xml = `<x:xmpmeta>${'Kept '.repeat(20)}</x:xmpmeta>`;
  const bytes = madeDocument(
    [{ lines: ['text'] }],
    [{ ...description, stream: deflateSync(xml).toString('latin1') }],
    '/Metadata 4 0 R',
  );
  const document = await openPdf(bytes);
  document.runAction(0, () => document.information.Core.setProps({ title: 'New' }));
  // This looks at the raw bytes and not into the streams: the text has to stand there unpacked,
  // because a stream that is packed and doesn't say so can't be read.
  expect(Buffer.from(await savePdf(document, bytes)).toString('latin1')).toContain(xml);
});

test('a scan of black and white stays small where something on it is black', async () => {
  // With one bit for each dot, 1600 dots in a row are 200 bytes.
  const [side, row] = [1600, 200];
  const dots = Buffer.alloc(row * side);
  for (let at = 0; at < dots.length; at++) dots[at] = (at * at * 7 + (at >> 5) * 31) & 255;
  const dictionary = `/Type /XObject /Subtype /Image /Width ${side} /Height ${side} /BitsPerComponent 1 /ColorSpace /DeviceGray /Filter /FlateDecode`;
  const scan = { dictionary, stream: deflateSync(dots).toString('latin1') };
  const page = { content: 'q 500 0 0 500 40 300 cm /Im Do Q', resources: '/XObject << /Im 4 0 R >>' };
  const bytes = madeDocument([page], [scan]);
  const document = await openPdf(bytes);
  document.markAreas(0, [[100, 100, 200, 120]]);
  document.applyRedacts();
  const saved = await savePdf(document, bytes);
  // With a byte for each dot, the picture would have 2560000 bytes before packing instead of
  // 320000. The limit leaves a fifth more and some room for the new objects.
  expect(saved.length).toBeLessThan(1.2 * bytes.length + 4000);
  const [before, after] = [await readPdf(bytes), await readPdf(saved)].map((file) => file.render(0, 595, 842)!);
  const at = (pixels: Uint8ClampedArray, y: number): number[] =>
    Array.from({ length: 40 }, (_, x) => pixels[4 * (595 * y + 120 + x)]!);
  // Row 200 lies below the area and has the same dots as before. Row 110 is within it, from 100 to
  // 120, and is black throughout.
  expect(at(after!, 200)).toEqual(at(before!, 200));
  expect(new Set(at(after!, 110))).toEqual(new Set([0]));
});

test('a form that is there a second time, in XML, loses that copy once something is filled in, and what its program signed', async () => {
  const xml = { dictionary: '', stream: '<xdp><name>Old value</name></xdp>' };
  // A signature for rights that a program has given, object 5. It holds for the bytes as they
  // were, so it must not stay once a value changes.
  const rights = '<< /Type /Sig /ByteRange [0 1 2 3] /Reference [<< /TransformMethod /UR3 >>] >>';
  const annotations = [textField('name', 'Old value', '72 600 172 620')];
  const made = madeDocument([{ annotations }], [xml, rights], '/Perms << /UR3 5 0 R >>');
  const text = Buffer.from(made).toString('latin1');
  // As many bytes as before: places stay right.
  const form = '/DR << /Font << /Helv 3 0 R >> >>';
  const bytes = Uint8Array.from(Buffer.from(text.replace(form, '/XFA 4 0 R'.padEnd(form.length)), 'latin1'));
  const document = await openPdf(bytes);
  // With nothing filled in, the copy in XML still says the same as the fields and is kept.
  expect(unpacked(await savePdf(document, bytes))).toContain('<xdp>');
  document.setFormsData([{ key: 'name', value: 'New value' }]);
  const saved = await savePdf(document, bytes);
  // The old value stood in the field and in the XML, and neither may still have it. A program that
  // reads the XML first would show it otherwise.
  expect(unpacked(saved)).not.toMatch(/XFA|<xdp>|Old|UR3/);
  expect((await readPdf(saved)).getNotes(0).fields[0]!.value).toBe('New value');
});

test('a table of letters says what they stand for over more than one byte, too', async () => {
  const font = (table: string): MadeObject[] => [
    '<< /Type /Font /Subtype /Type0 /BaseFont /Own /Encoding /Identity-H /DescendantFonts [5 0 R] /ToUnicode 6 0 R >>',
    '<< /Type /Font /Subtype /CIDFontType2 /BaseFont /Own /CIDSystemInfo << /Registry (Adobe) /Ordering (Identity) /Supplement 0 >> /DW 600 >>',
    { dictionary: '/Filter /FlateDecode', stream: deflateSync(Buffer.from(table)).toString('latin1') },
  ];
  // The second range goes from 00ff to 0100, so its numbers differ in more than the last byte. It
  // has to be read as two: 00ff stands for 0066, which is f, and 0100 for 0067, which is g. The
  // third is a list, which parts in the same way after 01ff, two letters on each side.
  const table = `/CIDInit /ProcSet findresource begin begincmap 1 begincodespacerange <0000> <ffff> endcodespacerange
    3 beginbfrange <0001> <0002> <0041> <00ff><0100><0066> <01fe> <0201> [<0031> <0032> <0033> <0034>] endbfrange endcmap`;
  const bytes = madeDocument(
    [{ content: 'BT /F2 12 Tf 72 700 Td <0001000200ff010001fe01ff02000201> Tj ET', resources: '' }],
    font(table),
  );
  // The page gets the font made here under another name. The new entry is as long as the old one,
  // so the places of the objects stay right.
  const text = Buffer.from(bytes).toString('latin1').replace('/F1 3 0 R', '/F2 4 0 R');
  const document = await openPdf(Uint8Array.from(Buffer.from(text, 'latin1')));
  // Eight numbers of two bytes give eight letters: AB from the first range, fg from the second and
  // 1234 from the list.
  expect(await document.getPageText({ file: 0, index: 0 })).toBe('ABfg1234');
});

test.each([
  ['40', []],
  ['128', ['--use-aes=n', '--force-V4']],
  ['128', ['--use-aes=y', '--cleartext-metadata']],
  ['256', []],
  ['256', ['--force-R5']],
])(
  'a changed file with %s bits %j opens with the passwords that it had, and lets people do the same',
  async (bits, more) => {
    // The program that locks the files works with paths, so they need a folder, which is removed
    // in the end, also when something fails.
    const folder = mkdtempSync(join(tmpdir(), 'locked-'));
    const run = (...args: string[]): string => execFileSync('qpdf', args, { encoding: 'latin1' });
    try {
      const [plain, path] = ['plain.pdf', 'locked.pdf'].map((name) => join(folder, name)) as [string, string];
      writeFileSync(
        plain,
        madeDocument([{ lines: ['Words'], annotations: [textField('name', 'old', '72 600 172 620')] }]),
      );
      // For 40 bits, the program knows only yes and no here; the newer ways can allow filling in
      // alone.
      const rights = bits === '40' ? '--modify=n' : '--modify=form';
      run('--allow-weak-crypto', '--encrypt', 'reader', 'owner', bits, rights, ...more, '--', plain, path);
      // Read once and kept: the path is written over below, but each password begins with the file
      // as it was first locked.
      const file = readFileSync(path);
      for (const password of ['reader', 'owner']) {
        const { bytes, rights } = (await pdfMethods.unlock(file, password))!;
        const document = await openPdf(bytes);
        // The value has brackets, which need care in a string that is written and then encrypted.
        document.GetAllWidgets('name')[0]!.SetValue('Filled in (twice)');
        // The change is made to the unlocked bytes. The locked file and one of its passwords go
        // along, so that the result can be locked in the same way.
        const saved = await changePdf(await Pdfium.load(), bytes, document.Viewer.Save(), {
          rights,
          locked: { file, password },
        });
        writeFileSync(path, saved);
        // Whichever password opened the file, both must open the result, although only one of them
        // was given.
        for (const known of ['reader', 'owner']) {
          expect(run(`--password=${known}`, '--check', path)).toMatch(/No syntax or stream encoding errors/);
          const again = (await pdfMethods.unlock(saved, known))!;
          // No rights, null, means that nothing is restricted, and only the owner gets that. The
          // reader has the same limits as before.
          expect([again.rights === null, await texts(again.bytes)]).toEqual([known === 'owner', ['Words']]);
          expect((await readPdf(again.bytes)).getNotes(0).fields[0]!.value).toBe('Filled in (twice)');
        }
        // Without a password the file stays shut; otherwise it would have been saved unlocked.
        expect(await pdfMethods.unlock(saved, '')).toBeNull();
      }
    } finally {
      rmSync(folder, { recursive: true });
    }
  },
);
