/*
 * Checks which header or footer each page shows, how much room it takes from the text, and how the
 * cursor, selections and page numbers behave in it. Most tests build plain pages, hang headers
 * made by hand on a section, lay the document out and compare one string for each page; those that
 * need fields, controls or drawings open a document from markup instead. Reading the strings lays
 * nothing out, so a layout has to run after a change and before the pages are read. The history
 * and the switch for even and odd pages are globals and are reset after each test.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, run, section } from '../../../tests/openedDocument.ts';
import { doc, layoutOf, p } from '../../../tests/wordDocument.ts';
import {
  c_oKweSectionBreakType,
  hdrftr_Footer,
  hdrftr_Header,
} from '../../common/base/codes/binary/documentProperties.ts';
import { c_oKweNumberingFormat } from '../../common/base/codes/numberingFormats.ts';
import { align_Center, align_Right } from '../../common/base/codes/textFormatting.ts';
import { setEvenAndOddHeaders, setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CDocument } from '../document/CDocument.ts';
import { docpostype_Content } from '../document/elementTypes.ts';
import type { CComplexField } from '../fields/CComplexField.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CRunPageNum, CRunPagesCount } from '../run/elements/CRunPageNum.ts';
import { SectPr } from '../sections/SectPr.ts';
import { CHeaderFooter } from './CHeaderFooter.ts';

beforeAll(useFontPack);
afterEach(() => {
  setEvenAndOddHeaders(false);
  setHistory(null);
});

/** Text in which `#` is the number of the page and `$` that of all pages. */
function fill(shown: CHeaderFooter, text: string, lines = 1): CHeaderFooter {
  const paragraph = shown.Content.GetFirstParagraph()!;
  const run = paragraph.createRun();
  // The group in the pattern keeps the signs among the parts: "# of $" gives an empty part, "#", "
  // of ", "$" and another empty part. The empty ones are passed over.
  for (const part of text.split(/([#$])/)) {
    if (part === '#') run.AddToContent(run.Content.length, new CRunPageNum());
    else if (part === '$') run.AddToContent(run.Content.length, new CRunPagesCount());
    else if (part) run.AddText(part, run.Content.length);
  }
  // The run goes in front of what the paragraph has, so a second call puts its text before that of
  // the first: "more " and then "x" read "more x".
  paragraph.AddToContent(0, run);
  // The added paragraphs are empty and come first, so the text ends up in the last line and the
  // header grows by its full height above it.
  for (let line = 1; line < lines; line++) shown.Content.AddToContent(0, shown.Content.createParagraph());
  return shown;
}

const make = (document: CDocument, type: number, text: string, lines?: number): CHeaderFooter =>
  fill(new CHeaderFooter(document.HdrFtr, document, null, type), text, lines);

/** What the header and footer of each page say, each with its place. */
function shownBy(document: CDocument): string[] {
  return document.Pages.map((_, page) =>
    [true, false]
      .map((isHeader) => {
        const shown = document.HdrFtr.GetHdrFtr(page, isHeader);
        if (!shown) return '-';
        // One header serves many pages and keeps a layout for each. The page has to be chosen
        // before the text and the bounds are read, or they would be those of another page.
        shown.Set_Page(page);
        const text = shown.Content.GetAllParagraphs()
          .flatMap(({ Content }) => Content.flatMap((item) => (item.IsRun() ? item.Content : [])))
          .map((element) =>
            element instanceof CRunPageNum || element instanceof CRunPagesCount
              ? element.GetText()
              : element.IsText() || element.IsSpace()
                ? String.fromCodePoint(element.GetCodePoint() || 0x20)
                : '',
          )
          .join('');
        // The places are rounded to whole units. With a distance of 5 a header of one line reads
        // 5-9, and a footer on a page 100 high reads 91-95.
        return `${text}@${shown.Get_Bounds().Top.toFixed(0)}-${shown.Get_Bounds().Bottom.toFixed(0)}`;
      })
      .join(' '),
  );
}

const layOut = (document: CDocument): string[] => {
  document.RecalculateAllAtOnce(true);
  return layoutOf(document);
};

/** Pages with one paragraph each. */
function pages(count: number): CDocument {
  // The first paragraph needs no break, as it begins the first page anyway.
  const paragraphs = Array.from({ length: count }, (_, index) =>
    p(`text ${index}`, ({ Pr }) => (Pr.PageBreakBefore = index > 0)),
  );
  const document = doc([100, 100], ...paragraphs);
  // The text has the room from 20 to 80, which a header of one line, ending near 9, does not
  // touch.
  document.SectPr.SetPageMargins(10, 20, 10, 20);
  document.SectPr.SetPageMarginHeader(5);
  document.SectPr.SetPageMarginFooter(5);
  return document;
}

test('first, odd and even pages have their own, and every page its number', () => {
  const document = pages(4);
  const { SectPr: sectPr } = document;
  sectPr.Set_TitlePage(true);
  setEvenAndOddHeaders(true);
  sectPr.Set_Header_First(make(document, hdrftr_Header, 'first'));
  sectPr.Set_Header_Default(make(document, hdrftr_Header, 'odd #'));
  sectPr.Set_Header_Even(make(document, hdrftr_Header, 'even #'));
  // Only the default footer is set. The first page and the even ones do not fall back on it, so
  // page 3 alone shows a footer.
  sectPr.Set_Footer_Default(make(document, hdrftr_Footer, '# of $'));
  layOut(document);
  expect(shownBy(document)).toEqual(['first@5-9 -', 'even 2@5-9 -', 'odd 3@5-9 3 of 4@91-95', 'even 4@5-9 -']);
});

test('a page that stays empty before a chapter shows nothing, though it had text before', () => {
  const document = pages(4);
  const { SectPr: last } = document;
  last.Set_Header_Default(make(document, hdrftr_Header, '#'));
  layOut(document);
  expect(shownBy(document)[3]).toBe('4@5-9 -');
  const first = new SectPr(document);
  first.Copy(last);
  // The first section now ends with the third paragraph, and the fourth opens the last section.
  document.GetAllParagraphs()[2]!.Set_SectionPr(first);
  // The last section would begin on page 4, which is even. Page 4 is therefore left empty and the
  // text moves on to page 5.
  last.Set_Type(c_oKweSectionBreakType.OddPage);
  layOut(document);
  expect(shownBy(document).slice(2)).toEqual(['3@5-9 -', '- -', '5@5-9 -']);
});

test('a header taller than the margin moves the text down, but not where the margin is exact', () => {
  const document = pages(1);
  const header = make(document, hdrftr_Header, 'tall', 6);
  document.SectPr.Set_Header_Default(header);
  layOut(document);
  expect(document.Pages[0]!.Y).toBeCloseTo(header.Get_Bounds().Bottom);
  expect(document.Pages[0]!.Y).toBeGreaterThan(25);
  // One that leaves no page for the text is cut.
  for (let line = 0; line < 40; line++) header.Content.AddToContent(0, header.Content.createParagraph());
  layOut(document);
  expect(document.Pages).toHaveLength(1);
  // The room for text ends at 80, so a header of 46 paragraphs, far higher than the page, still
  // leaves a strip of 10 for the text.
  expect(document.Pages[0]!.Y).toBe(70);
  // A negative top margin is an exact one: the text begins at 20, whatever the height of the
  // header.
  document.SectPr.SetPageMargins(10, -20, 10, 20);
  layOut(document);
  expect(document.Pages[0]!.Y).toBe(20);
});

test('a later section shows the headers of the one before, and may number its pages anew', () => {
  const document = pages(5);
  const first = new SectPr(document);
  first.Copy(document.SectPr);
  // The header is set after the copy was made and on the first section alone, so the last section
  // has no default header of its own and must take this one.
  first.Set_Header_Default(make(document, hdrftr_Header, '#'));
  document.GetAllParagraphs()[1]!.Set_SectionPr(first);
  const { SectPr: last } = document;
  last.SetPageNumStart(8);
  last.SetPageNumFormat(c_oKweNumberingFormat.LowerRoman);
  last.Set_TitlePage(true);
  last.Set_Header_First(make(document, hdrftr_Header, 'title'));
  layOut(document);
  // The last section counts its pages viii, ix and x. The first of them shows its title header
  // instead of a number, and the other two show the inherited header with the numbers of their own
  // section.
  expect(shownBy(document).map((page) => page.split('@')[0])).toEqual(['1', '2', 'title', 'ix', 'x']);
  document.HdrFtr.GetHdrFtr(3, true)!.Set_CurrentElement(false, 3);
  expect(document.HdrFtr.Get_Props()).toMatchObject({ LinkToPrevious: true, DifferentFirst: true, StartPageNumber: 8 });
});

test('a point belongs to the half of the page that it lies in', () => {
  const document = pages(1);
  const [header, footer] = [make(document, hdrftr_Header, 'h'), make(document, hdrftr_Footer, 'f')];
  const ask = (y: number): CHeaderFooter | null => document.HdrFtr.Internal_GetContentByXY(0, y, 0);
  document.SectPr.Set_Footer_Default(footer);
  layOut(document);
  // With a footer alone, even a point near the top of the page leads to it, since there is no
  // header to choose.
  expect([ask(10), ask(90)]).toEqual([footer, footer]);
  document.SectPr.Set_Header_Default(header);
  layOut(document);
  // The page is 100 high, and its exact middle still belongs to the header.
  expect([ask(50), ask(50.1)]).toEqual([header, footer]);
});

test('a change of a section forgets the layouts from its first page on', () => {
  const document = pages(4);
  const header = make(document, hdrftr_Header, '#');
  const first = new SectPr(document);
  first.Copy(document.SectPr);
  first.Set_Header_Default(header);
  document.GetAllParagraphs()[1]!.Set_SectionPr(first);
  layOut(document);
  header.Refresh_RecalcData_BySection(document.SectPr);
  // The last section begins on the page with index 2, so the layouts of pages 0 and 1 still hold.
  expect(Object.keys(header.RecalcInfo.PageNumInfo)).toEqual(['0', '1']);
  // This section is not part of the document, so no first page can be found for it and all layouts
  // are forgotten.
  header.Refresh_RecalcData_BySection(new SectPr());
  expect(Object.keys(header.RecalcInfo.SectPr)).toEqual([]);
});

test('typing into a header lays out the text again only when it needs another room', () => {
  const document = pages(3);
  const header = make(document, hdrftr_Header, 'x');
  document.SectPr.Set_Header_Default(header);
  layOut(document);
  fill(header, 'more ');
  header.ForceRecalculate();
  // The answer is the first page whose text has to be laid out again, or -1 if there is none. The
  // header itself has been laid out anew, as its new text on all pages shows.
  expect(document.HdrFtr.RecalculateChanged([header])).toBe(-1);
  expect(shownBy(document)).toEqual(Array(3).fill('more x@5-9 -'));
  // Five more paragraphs make the header reach below the margin of 20, so the text has to move
  // from page 0 on.
  fill(header, '', 6);
  header.ForceRecalculate();
  expect(document.HdrFtr.RecalculateChanged([header])).toBe(0);
});

test('the cursor goes from header to footer to the next page, and a selection stays on its page', () => {
  const document = pages(2);
  document.SectPr.Set_Header_Default(make(document, hdrftr_Header, 'header'));
  document.SectPr.Set_Footer_Default(make(document, hdrftr_Footer, 'footer'));
  layOut(document);
  const { HdrFtr } = document;
  const at = (): string => `${HdrFtr.CurHdrFtr!.IsHeader() ? 'header' : 'footer'} ${HdrFtr.CurPage}`;
  HdrFtr.GetHdrFtr(0, true)!.Set_CurrentElement(true, 0);
  const places = [at()];
  // The loop ends by itself, because the step beyond the last footer answers false.
  while (HdrFtr.GoTo_NextHdrFtr()) places.push(at());
  expect(places).toEqual(['header 0', 'footer 0', 'header 1', 'footer 1']);
  expect([HdrFtr.GoTo_PrevHdrFtr(), at()]).toEqual([true, 'header 1']);
  document.Selection_SetStart(10, 7, 1);
  // The selection began on page 1 and the pointer is now on page 0, which counts as a point above
  // page 1. From the left edge of the header nothing lies between the two, so no text is selected.
  document.Selection_SetEnd(10, 7, 0);
  expect(document.GetSelectedText()).toBe('');
  document.Selection_SetStart(10, 7, 1);
  // This end lies on the same page, to the right of the header and below it, so the whole word is
  // taken.
  document.Selection_SetEnd(90, 50, 1);
  expect(document.GetSelectedText()!.trim()).toBe('header');
  document.EndHdrFtrEditing(true);
  expect(document.GetDocPosType()).toBe(docpostype_Content);
});

test('the cursor in a header outlives the changes of others, unless the header is gone', () => {
  const document = pages(2);
  document.SectPr.Set_Header_Default(make(document, hdrftr_Header, 'header'));
  layOut(document);
  const header = document.HdrFtr.GetHdrFtr(0, true)!;
  header.Set_CurrentElement(true, 1);
  header.Content.MoveCursorToStartPos();
  // The cursor now stands behind the "h", which is where the "!" has to appear after the state is
  // restored.
  header.Content.MoveCursorRight();
  const { HeaderFooterController: controller } = document;
  const state = {};
  controller.SaveDocumentStateBeforeLoadChanges(state);
  // Leaving the header first makes sure that restoring the state brings the cursor back, and that
  // it had not simply stayed there.
  document.enterContent(document, docpostype_Content);
  controller.RestoreDocumentStateAfterLoadChanges(state);
  document.onTarget('EnterText', '!');
  expect(header.Content.GetText().trim()).toBe('h!eader');
  document.SectPr.Set_Header_Default(null);
  // The same state now points to a header that no section shows, so the cursor goes to the text of
  // the page.
  controller.RestoreDocumentStateAfterLoadChanges(state);
  expect(document.GetDocPosType()).toBe(docpostype_Content);
});

test('a field in a header looks as the words beside it, not as the text of the page', () => {
  const reference = section('<w:headerReference w:type="default" r:id="header1"/>');
  // Only the words in the header are bold, so a bold field can have its look from nowhere but the
  // run beside it.
  const document = openDocument(`<w:p>${run('page')}</w:p>`, '', reference, {
    header1: `<w:p>${run('words', '<w:b/>')}</w:p>`,
  });
  setHistory(new CHistory(document));
  const header = document.HdrFtr.GetHdrFtr(0, true)!;
  header.Set_CurrentElement(true, 0);
  header.Content.MoveCursorToEndPos();
  const field = document.AddFieldWithInstruction('PAGE')!;
  expect(field.GetBeginChar()!.GetRun()!.Pr.Bold).toBe(true);
});

test('a page number makes the footer that a page lacks', () => {
  const document = pages(3);
  document.SectPr.Set_TitlePage(true);
  layOut(document);
  // The footer is asked for on the third page and becomes the default one, so the second page
  // shows it too. The first page has a kind of its own and stays without.
  document.Create_HdrFtrWidthPageNum(2, hdrftr_Footer, align_Center);
  layOut(document);
  expect(shownBy(document).map((page) => page.split(' ')[1]![0])).toEqual(['-', '2', '3']);
});

test('a page has one number, wherever it is asked to stand, and keeps what else its footer says', () => {
  const document = pages(1);
  const ask = (align: number): (string | number | undefined)[][] => {
    document.Document_AddPageNum(hdrftr_Footer, align);
    const { Content } = document.getHdrFtrOfPage(hdrftr_Footer, 0)!.Content;
    // The text of a paragraph leaves out page numbers, so one that says nothing but a number reads
    // as an empty string.
    return (Content as Paragraph[]).map((one) => [one.GetText({ ParaSeparator: '' }), one.Pr.Jc]);
  };
  expect(ask(align_Center)).toEqual([['', align_Center]]);
  // There is still one paragraph: the number that was there got another alignment, and no second
  // number was added.
  expect(ask(align_Right)).toEqual([['', align_Right]]);
  document.SectPr.Set_Footer_Default(make(document, hdrftr_Footer, 'Page # of $'));
  // This footer has words beside its number, so it does not count as a mere page number. It keeps
  // its words and its alignment, and the new number gets a paragraph in front of it.
  expect(ask(align_Center)).toEqual([
    ['', align_Center],
    ['Page  of ', undefined],
  ]);
});

test('a page number in a footer from right to left stands on the side that was chosen', () => {
  const last = section('<w:footerReference w:type="default" r:id="footer1"/>');
  const footer1 = '<w:p><w:pPr><w:bidi/></w:pPr><w:r><w:t>مدرسة</w:t></w:r></w:p>';
  const document = openDocument('<w:p/>', '', last, { footer1 });
  document.Document_AddPageNum(hdrftr_Footer, align_Right);
  const number = document.getHdrFtrOfPage(hdrftr_Footer, 0)!.Content.GetFirstParagraph()!;
  expect(number.Get_CompiledPr2(false).ParaPr.Jc).toBe(align_Right);
});

test('a page number in a control is the one that gets another place, also where it is a letter', () => {
  // The number shows as the letter "i". The shown number is taken out of the text before the rest
  // is checked for other words, so the paragraph still counts as a page number.
  const number = '<w:fldSimple w:instr="PAGE \\* roman"><w:r><w:t>i</w:t></w:r></w:fldSimple>';
  const footer1 = `<w:sdt><w:sdtContent><w:p>${number}</w:p></w:sdtContent></w:sdt><w:p/>`;
  const last = section('<w:footerReference w:type="default" r:id="footer1"/>');
  const document = openDocument('<w:p/>', '', last, { footer1 });
  document.Document_AddPageNum(hdrftr_Footer, align_Right);
  const { Content: text } = document.getHdrFtrOfPage(hdrftr_Footer, 0)!;
  // Still two paragraphs: the one in the control has moved to the right, and the empty one behind
  // it is as it was.
  expect(text.GetAllParagraphs({ All: true }).map(({ Pr }) => Pr.Jc)).toEqual([align_Right, undefined]);
});

test('a page number in a text box of a footer is that of each page', () => {
  // The 9 is only what the file has stored as the result; each page has to replace it with its own
  // number.
  const number = '<w:p><w:fldSimple w:instr="PAGE"><w:r><w:t>9</w:t></w:r></w:fldSimple></w:p>';
  const box = `<w:pict><v:rect style="position:absolute;width:90pt;height:20pt"><v:textbox><w:txbxContent>${number}</w:txbxContent></v:textbox></v:rect></w:pict>`;
  const last = section('<w:footerReference w:type="default" r:id="footer1"/>');
  const page = '<w:p><w:r><w:br w:type="page"/></w:r></w:p>';
  const document = openDocument(`${page}<w:p/>`, '', last, { footer1: `<w:p><w:r>${box}</w:r></w:p>` });
  const { Content: text } = document.getHdrFtrOfPage(hdrftr_Footer, 0)!;
  const [drawing] = text.GetAllDrawingObjects();
  const [field] = drawing!.GetAllParagraphs({ All: true })[0]!.GetAllFields() as CComplexField[];
  // The way back to the first page matters: its number has to return, and not stay at that of the
  // page shown last.
  const shown = [0, 1, 0].map((at) => {
    document.HdrFtr.GetHdrFtr(at, false)!.Set_Page(at);
    return field!.SeparateChar!.SaveRecalculateObject().number;
  });
  expect(shown).toMatchObject([{ text: '1' }, { text: '2' }, { text: '1' }]);
});

test('text has its room again when what it flows around leaves a header', () => {
  const box =
    '<w:pict><v:rect style="position:absolute;width:90pt;height:200pt"><w10:wrap type="square"/></v:rect></w:pict>';
  const last = section('<w:headerReference w:type="default" r:id="header1"/>');
  const document = openDocument('<w:p><w:r><w:t>text</w:t></w:r></w:p>', '', last, {
    header1: `<w:p><w:r>${box}</w:r></w:p>`,
  });
  setHistory(new CHistory(document));
  // The place where the last stretch of the first line begins, which lies further right while the
  // box stands beside the text.
  const start = (): number => (document.Content[0] as Paragraph).Lines[0]!.Ranges.at(-1)!.XVisible;
  const beside = start();
  const { Content: text } = document.getHdrFtrOfPage(hdrftr_Header, 0)!;
  document.edit(0, () => {
    // The new paragraph goes in before the old one is taken out, so the header is at no time
    // without a paragraph.
    text.AddToContent(1, text.createParagraph());
    text.RemoveFromContent(0, 1);
  });
  // The box is 90 points wide, which is 31.75 mm, so the text has to move back by about that much.
  expect(beside - start()).toBeGreaterThan(30);
});
