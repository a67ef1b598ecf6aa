/*
 * Tests content controls that enclose paragraphs among which a section ends: typing, replacing
 * text, removal, undo, page settings, copying and locks. Each test opens a new document through
 * openControls, changes it through the document's own commands, and then looks at it from two
 * sides: shown reads the controls of the open document, while saved reads the XML that it is
 * written as.
 */
import { beforeAll, expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { History } from '#pravik/common/base/globals.ts';
import { g_dKoef_twips_to_mm } from '#pravik/common/base/units.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import { useFontPack } from './fontPack.ts';
import { filesOf, open, textOf } from './savedDocument.ts';

// Controls around blocks among which a section ends.

beforeAll(useFontPack);

const paragraph = (text: string, end = ''): string => `<w:p><w:pPr>${end}</w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`;
const section = '<w:sectPr><w:pgSz w:w="8000" w:h="9000"/></w:sectPr>';
const around = (name: string, content: string, more = ''): string =>
  `<w:sdt><w:sdtPr><w:alias w:val="${name}"/>${more}</w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt>`;

/**
 * The body is before, outer(a, inner(b, c), d), after, and the paragraph b carries the section
 * properties. What is given as more goes into the properties of the outer control alone.
 */
function openControls(more = ''): CDocument {
  const inner = around('inner', paragraph('b', section) + paragraph('c'));
  const body =
    paragraph('before') + around('outer', paragraph('a') + inner + paragraph('d'), more) + paragraph('after');
  const document = open(makeDocx({ body }));
  Object.assign(History, { Api: null });
  return document;
}
const shown = (document: CDocument): string[] =>
  document.GetAllContentControls().map((control) => `${control.GetAlias()}: ${control.GetInnerText()}`);
/**
 * Lists control names, texts and section ends in the order of the XML. Each match fills one of the
 * three groups, and a section end becomes a bar. The properties of a paragraph precede its runs,
 * so the bar of a paragraph stands before its text; the last bar is the section of the document
 * itself.
 */
const saved = (document: CDocument): (string | undefined)[] =>
  [...textOf(filesOf(document), 'word/document.xml').matchAll(/<w:alias w:val="(\w+)"|<w:t>(\w+)|(<w:sectPr)/g)].map(
    ([, name, text, end]) => name ?? text ?? (end && '|'),
  );

test('they hold what is typed into them, and are saved around it', () => {
  const document = openControls();
  expect(shown(document)).toEqual(['outer: a\nb\nc\nd', 'inner: b\nc']);
  const [, inner] = document.GetAllContentControls();
  inner!.MoveCursorToContentControl(true);
  expect(document.getControlsAtCursor().map((control) => control.GetAlias())).toEqual(['inner', 'outer']);
  document.EnterText('x');
  document.AddNewParagraph();
  expect(shown(document)[1]).toBe('inner: x\nb\nc');
  // The bar after x belongs to b: Enter has put x into a paragraph of its own, and the section
  // still ends with b.
  expect(saved(document)).toEqual(['before', 'outer', 'a', 'inner', 'x', '|', 'b', 'c', 'd', 'after', '|']);
});

test('another text leaves the sections, and one that is taken away comes back with undo', () => {
  const document = openControls();
  const [outer, inner] = document.GetAllContentControls();
  expect(document.setControlText(inner!, 'new')).toBe(true);
  expect(saved(document)).toEqual(['before', 'outer', 'a', 'inner', '|', 'new', 'd', 'after', '|']);
  document.removeControl(inner!);
  expect(shown(document)).toEqual(['outer: a\nnew\nd']);
  // With true the content goes along with the control, and so does the section end in it. Without
  // it, as above for inner, the text stays.
  document.removeControl(outer!, true);
  expect(saved(document)).toEqual(['before', 'after', '|']);
  document.Document_Undo();
  document.Document_Undo();
  expect(shown(document)).toEqual(['outer: a\nnew\nd', 'inner: new']);
});

test('their settings tell of the pages of the section, and change them', () => {
  const document = openControls();
  const [outer] = document.GetAllContentControls();
  const settings = outer!.GetContentControlPr();
  // A twip is 1/1440 inch, so these are about 141.1 and 158.75 mm.
  const [width, height] = [8000, 9000].map((twips) => twips * g_dKoef_twips_to_mm);
  expect([settings.PageSizeW, settings.PageSizeH]).toEqual([expect.closeTo(width!, 2), expect.closeTo(height!, 2)]);
  Object.assign(settings, { PageSizeW: height, PageSizeH: width });
  expect(document.applyControlPr(outer!, settings)).toBe(true);
  expect(textOf(filesOf(document), 'word/document.xml')).toContain('<w:pgSz w:w="9000" w:h="8000"');
});

test('a copy of all their text has controls of its own', () => {
  const document = openControls();
  document.selectControl(document.GetAllContentControls()[0]!);
  const copied = document.GetSelectedContent();
  copied.EndCollect(document);
  document.MoveCursorToEndPos(false);
  const paragraph = document.GetCurrentParagraph(true)!;
  document.edit(0, () => copied.Insert({ Paragraph: paragraph, ContentPos: paragraph.Get_ParaContentPos() }));
  // The copy lands in the last paragraph, so its two controls come after the first pair.
  expect(shown(document).map((text) => text.split(':')[0])).toEqual(['outer', 'inner', 'outer', 'inner']);
  expect(saved(document).filter((part) => part === 'outer')).toHaveLength(2);
});

test('a lock keeps their text as it is', () => {
  const document = openControls('<w:lock w:val="sdtContentLocked"/>');
  const [outer] = document.GetAllContentControls();
  outer!.MoveCursorToContentControl(true);
  expect([document.EnterText('x'), document.removeControl(outer!)]).toEqual([false, false]);
  expect(shown(document)[0]).toBe('outer: a\nb\nc\nd');
});
