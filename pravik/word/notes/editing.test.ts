/*
 * Checks what typing in a footnote, an endnote or a header does to the layout of the text around
 * it. Small documents are built by hand, laid out in full, and given a history only then, so that
 * undo reaches the typing and not the building. An edit may leave layout to be done in steps, so
 * most results are read when no step is left; the last test needs the layout to be unfinished. The
 * history is global, so it is taken away after each test.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, layoutOf, p } from '../../../tests/wordDocument.ts';
import { hdrftr_Header } from '../../common/base/codes/binary/documentProperties.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CDocument } from '../document/CDocument.ts';
import { CHeaderFooter } from '../headers-footers/CHeaderFooter.ts';
import { CRunEndnoteReference, CRunFootnoteReference } from '../run/elements/noteReferences.ts';
import type { CFootEndnote } from './CFootEndnote.ts';

beforeAll(useFontPack);
afterEach(() => setHistory(null));

const five = 'The quick brown fox jumps over the lazy dog. '.repeat(4);

/** Types as a user does; gives the layouts before, after, and when it was undone. */
function type(document: CDocument, text: string): string[][] {
  const before = layoutOf(document);
  const finish = (): string[] => {
    while (document.FullRecalc.Continue) document.step();
    return layoutOf(document);
  };
  document.EnterText(text);
  const after = finish();
  // A single undo has to take back the whole text, however many letters it has.
  document.Document_Undo();
  return [before, after, finish()];
}

function start(document: CDocument): void {
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));
}

test('a note that grows takes room from the text, and gives it back', () => {
  const document = doc([60, 40], p('one'), p(five), p('three'));
  const add = (note: CFootEndnote, index: number): void => {
    const run = document.GetAllParagraphs()[index]!.Content[0]!;
    // Index 0 is falsy, so the first paragraph gets the footnote reference and the third one,
    // index 2, the endnote reference.
    const Reference = index ? CRunEndnoteReference : CRunFootnoteReference;
    if (run.IsRun()) run.AddToContent(1, new Reference(note));
  };
  const [foot, end] = [document.Footnotes.CreateFootnote(), document.Endnotes.CreateEndnote()];
  add(foot, 0);
  add(end, 2);
  start(document);
  foot.SetThisElementCurrent();
  const small = ['0.0 0:0-0 1:0-4 2:0-0', '1.0 '];
  expect(type(document, five)).toEqual([small, ['0.0 0:0-0 1:0-1', '1.0 1:2-4 2:0-0'], small]);
  end.SetThisElementCurrent();
  expect(type(document, five.repeat(3))).toEqual([small, [...small, '2.0 '], small]);
});

test('typing in a note shows, whichever line of the page refers to it', () => {
  const document = doc([60, 60], p('one'), p('two'), p('three'), p('four'));
  const note = document.Footnotes.CreateFootnote();
  const run = document.GetAllParagraphs()[3]!.Content[0]!;
  if (run.IsRun()) run.AddToContent(1, new CRunFootnoteReference(note));
  start(document);
  note.SetThisElementCurrent();
  const height = (): number => document.Footnotes.GetHeight(0, 0);
  const before = height();
  document.EnterText(five);
  while (document.FullRecalc.Continue) document.step();
  expect(height()).toBeGreaterThan(before);
});

test('typing in a header shows on all pages, and moves the text when the header grows', () => {
  const document = doc([60, 40], p(five), p(five));
  document.SectPr.SetPageMargins(0, 10, 0, 0);
  document.SectPr.SetPageMarginHeader(2);
  const header = new CHeaderFooter(document.HdrFtr, document, null, hdrftr_Header);
  document.SectPr.Set_Header_Default(header);
  start(document);
  header.Set_CurrentElement(false, 1);
  const low = ['0.0 0:0-4 1:0-1', '1.0 1:2-4'];
  expect(type(document, 'new')).toEqual([low, low, low]);
  // The short header fitted above the text. This one pushes the text down: the ten lines that
  // stood as 7 and 3 now stand as 3, 4 and 3.
  expect(type(document, five)).toEqual([low, ['0.0 0:0-2', '1.0 0:3-4 1:0-1', '2.0 1:2-4'], low]);
  header.Set_Page(0);
  expect(header.Content.GetText().trim()).toBe('');
});

test('up and down keep the column in an endnote, though the layout has not come to its end yet', () => {
  const document = doc([60, 40], ...Array.from({ length: 30 }, () => p(five)));
  const note = document.Endnotes.CreateEndnote();
  const run = document.GetAllParagraphs()[0]!.Content[0]!;
  if (run.IsRun()) run.AddToContent(1, new CRunEndnoteReference(note));
  start(document);
  note.SetThisElementCurrent();
  document.EnterText('one');
  document.AddNewParagraph();
  // Each slice of the layout takes too long.
  let time = 0;
  // The clock moves on by 1000 ms at each reading, so a slice finds its time used up and the
  // layout stops early.
  vi.spyOn(performance, 'now').mockImplementation(() => (time += 1000));
  document.RecalculateFromStart();
  document.EnterText('two');
  document.MoveCursorUp();
  vi.restoreAllMocks();
  document.EnterText('!');
  // The cursor stood behind the third letter of "two", so going up must put it behind the third
  // letter of "one", where the mark lands.
  expect(note.GetText({ ParaSeparator: '/' })).toBe('one!/two/');
});
