/*
 * Edits headers and footers as a user would, with mouse presses, typed text, keys, undo and redo,
 * and then reads which text each page shows above or below it. The start helper builds and lays
 * out the pages, press makes one click, and shown reads the result. Since the clock makes every
 * layout stop early, the pages are complete only after shown has driven the layout to its end. The
 * history and the switch for even and odd pages are globals, which is why each test hands them
 * back.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import {
  c_oKweSectionBreakType,
  hdrftr_Footer,
  hdrftr_Header,
} from '../../common/base/codes/binary/documentProperties.ts';
import { EvenAndOddHeaders, setEvenAndOddHeaders, setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CDocument } from '../document/CDocument.ts';
import { docpostype_Content, docpostype_HdrFtr } from '../document/elementTypes.ts';

beforeAll(useFontPack);
beforeEach(() => {
  // The clock runs so fast that every layout is done in slices.
  let time = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => (time += 1000));
});
afterEach(() => {
  vi.restoreAllMocks();
  setHistory(null);
  setEvenAndOddHeaders(false);
});

/** Paragraphs that each begin a page. */
function start(count: number): CDocument {
  // One paragraph makes one page, the first included: three paragraphs give three pages and no
  // empty one in front.
  const pages = Array.from({ length: count }, (_, index) =>
    p(`text ${index}`, (paragraph) => paragraph.Set_PageBreakBefore(true)),
  );
  const document = doc([100, 100], ...pages);
  // Text stands between 10 and 90 on a page 100 high, so a press at 3 falls in the upper margin
  // and one at 97 in the lower.
  document.SectPr.SetPageMargins(10, 10, 10, 10);
  document.SectPr.SetPageMarginHeader(3);
  document.SectPr.SetPageMarginFooter(3);
  document.RecalculateAllAtOnce(true);
  // The history begins only now, so that undo cannot reach the building of the pages.
  setHistory(new CHistory(document));
  return document;
}

const press = (document: CDocument, x: number, y: number, page: number, ClickCount: number): void => {
  const event = { ClickCount, Button: 0, IsLocked: true } as Parameters<CDocument['OnMouseDown']>[0];
  document.OnMouseDown(event, x, y, page);
  document.OnMouseUp(event, x, y, page);
};

/** What stands above the text of each page, or below it. */
function shown(document: CDocument, isHeader = true): string[] {
  // Without this, a layout that stopped after a slice would leave pages out of the answer.
  document.reachPage(Number.MAX_SAFE_INTEGER);
  return document.Pages.map((_, page) => {
    // A dash means that the page has no header at all; an empty string means that it has one whose
    // first paragraph says nothing.
    const one = document.HdrFtr.GetHdrFtr(page, isHeader);
    return one ? one.Content.Content[0]!.GetText().trim() : '-';
  });
}

test('a double click in a margin makes a header; Escape leads back to the page, undo takes it away', () => {
  const document = start(3);
  press(document, 50, 3, 1, 1);
  expect(shown(document)).toEqual(['-', '-', '-']);
  press(document, 50, 3, 1, 2);
  expect(document.GetDocPosType()).toBe(docpostype_HdrFtr);
  document.EnterText('top');
  expect(shown(document)).toEqual(['top', 'top', 'top']);
  expect(document.HdrFtr.Get_Props()).toMatchObject({ Type: hdrftr_Header, LinkToPrevious: null });
  // One click is enough here, because the headers and footers are already being edited.
  press(document, 50, 97, 1, 1);
  document.EnterText('end');
  expect(shown(document, false)).toEqual(['end', 'end', 'end']);
  document.OnKeyDown({ keyCode: 27 } as Parameters<CDocument['OnKeyDown']>[0]);
  expect([document.GetDocPosType(), document.CurPage]).toEqual([docpostype_Content, 1]);
  // Making the header, typing in it, making the footer and typing in it are four steps, so two
  // redos bring back the header with its text but not the footer.
  for (let step = 0; step < 4; step++) document.Document_Undo();
  expect([shown(document), shown(document, false)]).toEqual([
    ['-', '-', '-'],
    ['-', '-', '-'],
  ]);
  document.Document_Redo();
  document.Document_Redo();
  expect(shown(document)).toEqual(['top', 'top', 'top']);
});

test('the cursor stays in the header of its page while the pages behind are laid out', () => {
  const document = start(12);
  document.enterHdrFtr(hdrftr_Header, 1);
  document.EnterText('top');
  const pages: (number | undefined)[] = [];
  while (document.FullRecalc.Continue) {
    pages.push(document.RecalculateCurPos()?.PageNum);
    document.ContinueRecalculationLoop(document.FullRecalc.Id!);
  }
  // This fails as well if the loop never ran, since the set would then be empty.
  expect(new Set(pages)).toEqual(new Set([1]));
  document.enterHdrFtr(hdrftr_Header, 3);
  document.EnterText('more ');
  expect(document.RecalculateCurPos()?.PageNum).toBe(3);
  // It is higher now: the layout has come to the first pages only.
  document.AddNewParagraph();
  document.HdrFtr.CurHdrFtr!.Content.SetThisElementCurrent();
  expect(document.HdrFtr.Get_CurPage()).toBe(3);
});

test('first, even and later pages get headers of their own, each change in one step', () => {
  const document = start(4);
  document.enterHdrFtr(hdrftr_Header, 0);
  document.EnterText('all');
  document.Document_SetHdrFtrFirstPage(true);
  document.EnterText('first');
  expect(shown(document)).toEqual(['first', 'all', 'all', 'all']);
  document.Document_SetHdrFtrEvenAndOddHeaders(true);
  expect(document.HdrFtr.GoTo_NextHdrFtr()).toBe(true);
  document.enterHdrFtr(hdrftr_Header, 1);
  document.EnterText('even');
  // Pages count from 0 here, so the even pages 2 and 4 are the second and fourth entries.
  expect(shown(document)).toEqual(['first', 'even', 'all', 'even']);
  document.Document_Undo();
  document.Document_Undo();
  expect([EvenAndOddHeaders, shown(document)]).toEqual([false, ['first', 'all', 'all', 'all']]);
  document.enterHdrFtr(hdrftr_Header, 0);
  document.Document_SetHdrFtrFirstPage(false);
  expect(shown(document)).toEqual(['all', 'all', 'all', 'all']);
  // The header that held the cursor is no longer shown, so the cursor has to be in the one that
  // took its place.
  expect(document.HdrFtr.CurHdrFtr!.Content.Content[0]!.GetText().trim()).toBe('all');
});

test('the way through headers and footers ends in the last margin, whether anybody has written there or not', () => {
  const document = start(2);
  document.enterHdrFtr(hdrftr_Header, 1);
  const at = (): string => `${document.HdrFtr.CurHdrFtr!.IsHeader() ? 'header' : 'footer'} ${document.HdrFtr.CurPage}`;
  expect([document.goToHdrFtr(true), at()]).toEqual([true, 'footer 1']);
  expect(document.goToHdrFtr(true)).toBe(false);
});

test('a section that is parted from the one before keeps what it showed, and can change it alone', () => {
  const document = start(3);
  document.enterHdrFtr(hdrftr_Footer, 0);
  document.EnterText('one');
  document.EndHdrFtrEditing(true);
  // The break goes in before the third paragraph, so the new section holds the last page alone.
  document.Content[2]!.MoveCursorToStartPos(false);
  document.Set_CurrentElement(2);
  document.AddSectionBreak(c_oKweSectionBreakType.NextPage);
  expect(shown(document, false)).toEqual(['one', 'one', 'one']);
  const last = 2;
  document.enterHdrFtr(hdrftr_Footer, last);
  expect(document.HdrFtr.Get_Props()?.LinkToPrevious).toBe(true);
  document.Document_SetHdrFtrLink(false);
  expect(document.HdrFtr.Get_Props()?.LinkToPrevious).toBe(false);
  // The cursor stays where it was.
  document.EnterText(' more');
  expect(shown(document, false)).toEqual([...Array(last).fill('one'), 'one more']);
  document.RemoveHdrFtr(last, false);
  // The footer is emptied and not dropped: without one of its own the section would show that of
  // the section before again.
  expect(shown(document, false)).toEqual([...Array(last).fill('one'), '']);
  document.Document_SetHdrFtrLink(true);
  expect(shown(document, false)).toEqual(Array(last + 1).fill('one'));
  document.enterHdrFtr(hdrftr_Footer, 0);
  // No section comes before this one, so its footer goes altogether, and the linked section behind
  // loses it too. The cursor then has to return to the text.
  document.RemoveHdrFtr(0, false);
  expect(document.GetDocPosType()).toBe(docpostype_Content);
  expect(shown(document, false)).toEqual(Array(last + 1).fill('-'));
});
