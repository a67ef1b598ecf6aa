/*
 * These tests lay out a paragraph of many pages and check that the shortcuts taken for long text
 * change nothing in the result. After an edit, the lines, pages and runs are compared with those
 * of a complete new layout of the same document. Two further tests check how little work an edit
 * causes: which pages are laid out, and which bands of a page are painted.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { setHistory } from '../../common/base/globals.ts';
import type { PageBand } from '../../common/graphics/CGraphicsBase.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CParagraphContentPos } from './caret/CParagraphContentPos.ts';
import type { Paragraph } from './Paragraph.ts';

beforeAll(useFontPack);

/**
 * Its length also serves as a unit for offsets: `sentence.length * 400` is the place behind the
 * last letter of a run.
 */
const sentence = 'Many letters stand in one paragraph, 漢字 and fine ligatures among them. ';

/** Two runs in one paragraph of some twenty pages, and another paragraph. */
function open(): { document: CDocument; paragraph: Paragraph } {
  const addRun = (paragraph: Paragraph): void => {
    const run = paragraph.createRun();
    run.AddText(sentence.repeat(400));
    run.Pr.Bold = true;
    paragraph.AddToContent(1, run);
  };
  // The history is set only after the document is built and laid out, so an undo in a test meets
  // nothing but the edits of that test.
  const document = doc([100, 150], p(sentence.repeat(400), addRun), p('The end.'));
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));
  return { document, paragraph: document.Content[0] as Paragraph };
}

/**
 * Reduces the layout to positions and widths that toEqual can compare between two layouts.
 */
const linesOf = ({ Lines, Pages, Content }: Paragraph): object => ({
  pages: Pages.map(({ StartLine, EndLine, Bounds }) => [StartLine, EndLine, Bounds.Bottom]),
  lines: Lines.map(({ Ranges, Y }) => [
    Y,
    ...Ranges.flatMap(({ StartPos, EndPos, W, XVisible }) => [StartPos, EndPos, W, XVisible]),
  ]),
  runs: Content.map((item) => [item.StartLine, (item as ParaRun).Lines]),
});

test('glyphs come in parts, and the lines are the same as with all of them at once', () => {
  const { document, paragraph } = open();
  // This guards the test itself: without parts, both layouts would use the same glyphs and the
  // comparison would show nothing.
  expect(paragraph.glyphParts).not.toBeNull();
  const inParts = linesOf(paragraph);
  paragraph.ShapeText();
  expect(paragraph.glyphParts).toBeNull();
  document.RecalculateAllAtOnce(true);
  expect(linesOf(paragraph)).toEqual(inParts);
});

test.each([
  ['at the start', 0, 0, 'a'],
  ['on a page within', 0, 12_000, 'a'],
  ['a word that moves others', 0, 12_000, 'Donaudampfschifffahrt '],
  ['at the end of a run', 0, sentence.length * 400, 'a'],
  ['in the next run', 1, 9000, 'ab '],
  ['near the end', 1, sentence.length * 400 - 3, 'a'],
  ['near the end, and needs a new line,', 1, sentence.length * 400 - 3, 'some more words, and some more of them, '],
])('what is typed %s leaves the lines as a new layout has them', (_, run, offset, text) => {
  const { document, paragraph } = open();
  // A place is a path: first the index of the run in the paragraph, then the offset in that run.
  const place = new CParagraphContentPos();
  place.Add(run);
  place.Add(offset);
  document.CurPos.ContentPos = 0;
  paragraph.Set_ParaContentPos(place, false, -1, -1, false);
  const compare = (): void => {
    // An edit may leave layout work to be done in steps. All of them must have run before the
    // lines are read, or a half-finished layout would be compared.
    while (document.FullRecalc.Continue) document.step();
    const typed = linesOf(paragraph);
    document.RecalculateAllAtOnce(true);
    expect(typed).toEqual(linesOf(paragraph));
  };
  // Letters are entered one by one, so each edit builds on the layout that the one before it left.
  // Removal and undo then start from the complete layout that `compare` has made.
  for (const letter of text) document.EnterText(letter);
  compare();
  document.Remove(-1);
  document.Recalculate();
  compare();
  document.Document_Undo();
  compare();
});

test('a letter on the last page lays out no page before that', () => {
  const { document, paragraph } = open();
  const last = paragraph.Pages.length - 1;
  document.CurPos.ContentPos = 0;
  paragraph.MoveCursorToEndPos();
  // The spy comes after the cursor is placed, so only calls caused by the letter are recorded; the
  // real method still runs.
  const lay = vi.spyOn(paragraph, 'Recalculate_Page');
  document.EnterText('a');
  expect(lay.mock.calls.map(([page]) => page)).toEqual([last]);
});

test('only the lines that a letter changes are painted anew', () => {
  const { document, paragraph } = open();
  const bands = new Map<number, PageBand | undefined>();
  const OnRecalculatePage = (page: number, band?: PageBand): unknown => bands.set(page, band);
  // Any member other than OnRecalculatePage reads as a function that does nothing, so the document
  // can call its drawing side freely.
  const silent = new Proxy({ OnRecalculatePage }, { get: (own, name) => Reflect.get(own, name) ?? (() => undefined) });
  document.DrawingDocument = silent as unknown as CDocument['DrawingDocument'];
  document.CurPos.ContentPos = 0;
  const place = new CParagraphContentPos();
  place.Add(0);
  place.Add(12_000);
  paragraph.Set_ParaContentPos(place, false, -1, -1, false);
  // Each key joins page, top, left edge and letters of a line. A key that was there before the
  // edit means that the line looks the same in the same place and needs no painting.
  const looks = (): Map<string, PageBand> => {
    const lines = new Map<string, PageBand>();
    paragraph.Pages.forEach(({ Y, StartLine, EndLine }, page) => {
      for (let index = StartLine; index <= EndLine; index++) {
        const { Top, Bottom, Ranges } = paragraph.Lines[index]!;
        const [from, to] = [paragraph.Get_StartRangePos2(index, 0), paragraph.GetLineEndPos(index)];
        const run = paragraph.Content[from.Get(0)] as ParaRun;
        // Where a line goes on into the next run, only its part in the first run enters the key.
        const letters = run.Content.slice(from.Get(1), to.Get(0) === from.Get(0) ? to.Get(1) : undefined);
        const shown = letters.map((letter) => (letter as { Value?: number }).Value ?? ' ').join();
        lines.set(`${page} ${Y + Top} ${Ranges[0]!.XVisible} ${shown}`, { top: Y + Top, bottom: Y + Bottom });
      }
    });
    return lines;
  };
  let known = looks();
  const heights: number[] = [];
  for (const letter of 'Some words push others on, ') {
    bands.clear();
    document.EnterText(letter);
    while (document.FullRecalc.Continue) document.step();
    const now = looks();
    for (const [look, line] of now) {
      if (known.has(look)) continue;
      const page = Number.parseInt(look, 10);
      // A page reported without a band is painted whole, from 0 to its height of 150. A page not
      // reported at all fails the check below through `bands.has`.
      const { top, bottom } = bands.get(page) ?? { top: 0, bottom: 150 };
      expect(bands.has(page) && top <= line.top && bottom >= line.bottom, look).toBe(true);
    }
    heights.push(Math.min(...[...bands.values()].map((band) => (band ? band.bottom - band.top : 150))));
    known = now;
  }
  // Covering the changed lines would also succeed if whole pages were painted, so at least one
  // letter must get by with a band lower than 15.
  expect(Math.min(...heights)).toBeLessThan(15);
});
