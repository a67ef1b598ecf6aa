/*
 * Builds small documents whose header holds one field and checks what that field says on each
 * page, before and after edits, undo and renewed layout. Most tests build their text through
 * documentWith and read it in one of two ways: titles asks the header's field for its live value
 * page by page, while lettersOn draws a page into a canvas that collects letters, and so sees
 * header and body together. Both first step the layout to its end, because headings may still move
 * between pages until then.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, section, ten } from '../../../tests/openedDocument.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';

beforeAll(useFontPack);

const char = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
const field = (code: string): string =>
  `<w:p>${char('begin')}<w:r><w:instrText>${code}</w:instrText></w:r>${char('separate')}<w:r><w:t>saved</w:t></w:r>${char('end')}</w:p>`;
const page = '<w:pageBreakBefore/>';
const heading = (text: string, more = ''): string => p(text, `<w:pStyle w:val="berschrift1"/>${more}`);

/**
 * The usual body fills three pages: "one" on the first, an empty line on the second, and "two"
 * with "three" below it on the third.
 */
function documentWith(code: string, more = p('', page) + heading('two', page) + heading('three')): CDocument {
  const document = openDocument(
    heading('one') + more,
    '',
    section('<w:headerReference w:type="default" r:id="header1"/>'),
    {
      header1: field(code),
      styles: '<w:style w:type="paragraph" w:styleId="berschrift1"><w:name w:val="heading 1"/></w:style>',
    },
  );
  // Undo works on the global history, so it has to belong to the document that the test edits.
  setHistory(new CHistory(document));
  return document;
}

class Letters extends CGraphicsBase {
  text = '';
  override FillTextCode(_x: number, _y: number, code: number): void {
    this.text += String.fromCodePoint(code);
  }
  /**
   * Text may arrive as glyphs with the characters they stand for; a glyph without codes adds
   * nothing.
   */
  override tg(_glyph: number, _x: number, _y: number, codes: readonly number[] | null): void {
    this.text += String.fromCodePoint(...(codes ?? []));
  }
}
/** What a page shows with its header. */
function lettersOn(document: CDocument, page: number): string {
  while (document.FullRecalc.Continue) document.step();
  const letters = new Letters();
  document.DrawPage(page, letters);
  return letters.text;
}

/** What the field in the header says on each page; null where it shows what was saved. */
function titles(document: CDocument): (string | null)[] {
  while (document.FullRecalc.Continue) document.step();
  return document.Pages.map((_, index) => {
    const header = document.HdrFtr.GetHdrFtr(index, true)!;
    // One header serves several pages, so it must be told which one is meant before its field is
    // asked.
    header.Set_Page(index);
    const [own] = (header.Content.Content[0] as Paragraph).GetAllFields();
    return own!.isLive() ? own!.liveValue() : null;
  });
}

// The style is stored as "heading 1", yet its German and Polish names find it too. With \l the
// last heading of the page counts, so the third page says "three" instead of "two".
test.each([
  ['STYLEREF "heading 1"', ['one', 'one', 'two']],
  ['STYLEREF "Heading 1" \\l', ['one', 'one', 'three']],
  ['STYLEREF "Überschrift 1"', ['one', 'one', 'two']],
  ['STYLEREF "Nagłówek 1"', ['one', 'one', 'two']],
  ['STYLEREF Elsewhere', [null, null, null]],
])('with %s each page repeats its own heading', (code, expected) => {
  expect(titles(documentWith(code))).toEqual(expected);
});

test('empty lines in the style of headings are none', () => {
  const more = p('', page) + heading('') + heading('two') + p('', page) + heading('');
  expect(titles(documentWith('STYLEREF "heading 1"', more))).toEqual(['one', 'two', 'two']);
});

test('headers follow what is typed into a heading', () => {
  const document = documentWith('STYLEREF "Heading 1"');
  document.MoveCursorToStartOfDocument();
  document.EnterText('Z');
  expect(titles(document)).toEqual(['Zone', 'Zone', 'two']);
  document.Document_Undo();
  expect(titles(document)).toEqual(['one', 'one', 'two']);
});

// The lines that keep with the next one move to the second page together with "two" once a
// paragraph is added above. The drawn text then begins with "two" from the header, followed by the
// heading itself.
test('a heading that goes on to the next page with its text is repeated there, also when its page is laid out anew', () => {
  const next = `${ten}<w:keepNext/>`;
  const lines = Array.from({ length: 11 }, () => p('x')).join('');
  const document = documentWith(
    'STYLEREF "Heading 1"',
    lines + heading('two', next) + p('y', next).repeat(3) + p('y') + heading('three'),
  );
  document.MoveCursorToStartOfDocument();
  document.MoveCursorDown();
  document.AddNewParagraph();
  expect(lettersOn(document, 1)).toBe('twotwoyyyythree');
});

test.each([
  ['SECTIONPAGES', ['2', '2', '1']],
  ['SECTION', ['1', '1', '2']],
])('a header has its number of %s also when its page is laid out anew', (code, expected) => {
  const sections = `${p('b', page)}<w:p><w:pPr>${section('<w:headerReference w:type="default" r:id="header1"/>')}</w:pPr></w:p>${p('c')}`;
  const document = documentWith(code, sections);
  // Taking out the small letters of the body, the typed "x" included, leaves the digits of the
  // header.
  const shown = (): string[] => document.Pages.map((_, index) => lettersOn(document, index).replace(/one|[a-z]/g, ''));
  expect(shown()).toEqual(expected);
  document.MoveCursorToStartOfDocument();
  document.EnterText('x');
  expect(shown()).toEqual(expected);
  document.RecalculateAllAtOnce(true);
  expect(shown()).toEqual(expected);
});

test('an update of all fields reaches headers, and leaves what names a style in another language', () => {
  const update = (code: string): string => {
    const document = documentWith(code);
    document.UpdateFields();
    const [own] = document.getAllFields();
    return own!.GetFieldValueText();
  };
  expect(['STYLEREF Titel', 'REF nowhere'].map(update)).toEqual(['saved', 'Error! Reference source not found.']);
});
