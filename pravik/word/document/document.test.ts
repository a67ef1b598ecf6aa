import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, layoutOf, p } from '../../../tests/wordDocument.ts';
import { c_oKweSectionBreakType } from '../../common/base/codes/binary/documentProperties.ts';
import { break_Page } from '../../common/base/codes/paraItems.ts';
import { CRunBreak } from '../run/elements/CRunBreak.ts';
import { SectPr } from '../sections/SectPr.ts';
import type { CDocument } from './CDocument.ts';

beforeAll(useFontPack);

/** Five lines of text in a page of 60 millimetres. */
const five = 'The quick brown fox jumps over the lazy dog. '.repeat(4);

const layOut = (document: CDocument): string[] => {
  document.RecalculateAllAtOnce(true);
  return layoutOf(document);
};

test('paragraphs go on on the next page', () => {
  const document = doc([60, 17], p('one'), p(five), p('three'));
  // The page has room for four lines: "one" and three of the five, so two go on.
  expect(layOut(document)).toEqual(['0.0 0:0-0 1:0-2', '1.0 1:3-4 2:0-0']);
});

test('a page break, a break before a paragraph, and lines that keep together', () => {
  const broken = doc(
    [60, 17],
    p(
      'one',
      (paragraph) => paragraph.Content[0]!.IsRun() && paragraph.Content[0].AddToContent(1, new CRunBreak(break_Page)),
    ),
    p('two'),
    p('three', ({ Pr }) => (Pr.PageBreakBefore = true)),
    p('four'),
    p(five, ({ Pr }) => (Pr.KeepLines = true)),
  );
  // Five lines can not keep together on a page of four, so the last paragraph starts a new page
  // and is split all the same.
  expect(layOut(broken)).toEqual(['0.0 0:0-0', '1.0 0:1-1 1:0-0', '2.0 2:0-0 3:0-0', '3.0 4:0-2', '4.0 4:3-4']);
});

test('a last line does not stand alone, and a heading stays with its text', () => {
  const widow = doc(
    [60, 21],
    p(five, ({ Pr }) => (Pr.WidowControl = true)),
    p('end'),
  );
  widow.SectPr.SetPageSize(60, 16.5);
  expect(layOut(widow)).toEqual(['0.0 0:0-2', '1.0 0:3-4 1:0-0']);
  const heading = doc(
    [60, 16.5],
    p('one'),
    p('two'),
    p('three'),
    p('heading', ({ Pr }) => (Pr.KeepNext = true)),
    p('text'),
  );
  // There is room for the heading as a fourth line, but not for its text.
  expect(layOut(heading)).toEqual(['0.0 0:0-0 1:0-0 2:0-0', '1.0 3:0-0 4:0-0']);
  // It cannot stay with what begins a page anyway.
  const title = doc(
    [60, 60],
    p('one'),
    p('title', ({ Pr }) => (Pr.KeepNext = true)),
    p('text', ({ Pr }) => (Pr.PageBreakBefore = true)),
  );
  expect(layOut(title)).toEqual(['0.0 0:0-0 1:0-0', '1.0 2:0-0']);
});

test('sections have columns, and a section that goes on below them lets them end together', () => {
  // Two columns with 10 between them on a width of 130 are 60 wide each, so the text breaks into
  // five lines here too.
  const columns = new SectPr();
  columns.SetPageSize(130, 100);
  columns.SetPageMargins(0, 0, 0, 0);
  columns.Set_Columns_Num(2);
  columns.Set_Columns_Space(10);
  columns.Set_Columns_EqualWidth(true);
  const document = doc(
    [130, 100],
    p(five),
    p('end', (paragraph) => paragraph.Set_SectionPr(columns)),
    p('below'),
  );
  document.SectPr.Set_Type(c_oKweSectionBreakType.Continuous);
  // Six lines are shared out as three and three, and "below" follows on the same page.
  expect(layOut(document)).toEqual(['0.0 0:0-2', '0.1 0:3-4 1:0-0', '0.0 2:0-0']);
  document.SectPr.Set_Type(c_oKweSectionBreakType.NextPage);
  // With a new page next, nothing is evened out: the first column takes all six lines and the
  // second stays empty.
  expect(layOut(document)).toEqual(['0.0 0:0-4 1:0-0', '0.1 ', '1.0 2:0-0']);
  document.SectPr.Set_Type(c_oKweSectionBreakType.OddPage);
  // The page at index 1 shows number 2, so the section skips to index 2, which shows 3.
  expect(layOut(document)).toEqual(['0.0 0:0-4 1:0-0', '0.1 ', '2.0 2:0-0']);
  // What counts is the number that the page shows.
  columns.SetPageNumStart(0);
  // Numbered from 0, the page at index 1 shows 1, which is odd, and none is skipped.
  expect(layOut(document)).toEqual(['0.0 0:0-4 1:0-0', '0.1 ', '1.0 2:0-0']);
});
