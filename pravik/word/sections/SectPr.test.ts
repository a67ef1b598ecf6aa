/*
 * Checks the properties of a section: the frame and columns that follow from them, their way
 * through undo, redo and binary form, and what their changes lay out again. Each test runs with a
 * global history whose Add merely collects changes, so tests can count them, undo them, send them
 * through bytes or ask them to refresh the layout. Some tests start from a page with known
 * margins, others from the defaults of a new section.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import {
  c_oKweFootnotePos,
  c_oKwePageOrientation,
  c_oKweSectionBreakType,
  section_borders_DisplayFirstPage,
} from '../../common/base/codes/binary/documentProperties.ts';
import { border_Single } from '../../common/base/codes/borders.ts';
import { c_oKweNumberingFormat } from '../../common/base/codes/numberingFormats.ts';
import { g_oTableId, resetIds, setHistory } from '../../common/base/globals.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import { type CChangesBase, createChange } from '../../common/history/changes/CChangesBase.ts';
import { CDocumentColumnsProps } from './CDocumentColumnsProps.ts';
import { SectPr } from './SectPr.ts';
import { headerFooter, TestDocument } from './testing/document.ts';

const { PageLandscape, PagePortrait } = c_oKwePageOrientation;

let history: CHistory;
let recorded: CChangesBase[];
beforeEach(() => {
  resetIds();
  history = new CHistory();
  recorded = [];
  // Replacing Add on the instance puts every change into the list, in the order in which it was
  // made, and keeps the history from handling it itself.
  setHistory(Object.assign(history, { Add: (change: CChangesBase) => recorded.push(change) }));
});
afterEach(() => setHistory(null));

/** A page of 200 x 100 with margins of 10, 20, 30 and 40 from the left on. */
function section(document: TestDocument | null = null): SectPr {
  const made = new SectPr(document);
  made.SetPageSize(200, 100);
  made.SetPageMargins(10, 20, 30, 40);
  // Drops the changes made by the setup, so that tests which count or undo start from this page
  // and not from an empty section.
  recorded.length = 0;
  return made;
}
/**
 * Relies on the frame naming its sides in the order left, top, right, bottom.
 */
const frameOf = (made: SectPr, page = 0): number[] => Object.values(made.GetContentFrame(page));

// Without a gutter the frame is 10, 20, 170, 60, as 200 - 30 = 170 and 100 - 40 = 60. Mirroring
// swaps the side margins on page 1, giving 30 and 190, and moves the gutter to the other side: 190
// - 5 = 185. A gutter at the top moves only the upper edge, from 20 to 25.
test.each([
  // isMirrored, gutter at top, gutter on the right, page, frame with a gutter of 5
  [false, false, false, 0, [15, 20, 170, 60]],
  [false, false, true, 1, [10, 20, 165, 60]],
  [true, false, false, 0, [15, 20, 170, 60]],
  [true, false, false, 1, [30, 20, 185, 60]],
  [true, false, true, 1, [35, 20, 190, 60]],
  [true, true, false, 1, [30, 25, 190, 60]],
])(
  'the frame of text: mirrored %s, gutter at top %s, on the right %s, page %d',
  (isMirrored, atTop, isRight, page, frame) => {
    const made = section(Object.assign(new TestDocument(), { isMirrored, isGutterAtTop: atTop }));
    made.SetGutter(5);
    made.SetGutterRTL(isRight);
    expect(frameOf(made, page)).toEqual(frame);
    // The width needs no page number: mirroring swaps the sides but keeps their sum, so 170 - 15
    // and 185 - 30 both give 155.
    expect(made.GetContentFrameWidth()).toBe(frame[2]! - frame[0]!);
  },
);

test('a section without a document, a negative top margin, a gutter too thin to count', () => {
  const made = section();
  // Undefined keeps the left margin of 10, and the sides not given keep theirs as well. The
  // negative top margin counts by its size, so the text still begins at 20.
  made.SetPageMargins(undefined, -20);
  made.SetGutter(0.001);
  expect(frameOf(made, 1)).toEqual([10, 20, 170, 60]);
});

describe('columns', () => {
  const spans = (made: SectPr): number[][] => made.Get_LayoutInfo().Columns.map(({ X, XLimit }) => [X, XLimit]);

  test('equal ones share the width; those that do not fit shrink to slivers up to the margin', () => {
    const made = new SectPr();
    made.Set_Columns_Num(3);
    made.Set_Columns_Space(12.5);
    const starts = spans(made).map(([x]) => Number((x! - 30).toFixed(2)));
    // Three columns in a frame of 165 with two gaps of 12.5 are (165 - 25) / 3 = 46.67 wide, so
    // each starts 59.17 behind the one before.
    expect(starts).toEqual([0, 59.17, 118.33]);
    // Leaves 100 of the width of 210, less than the nine gaps of 20 need. The gaps shrink to 97 /
    // 9 each, which leaves 3 for ten columns, 0.3 apiece, and the last one still ends at the
    // margin, 210 - 50 = 160.
    made.SetPageMargins(60, undefined, 50);
    made.Set_Columns_Num(10);
    made.Set_Columns_Space(20);
    expect(made.GetColumnSpace(0)).toBeCloseTo(97 / 9);
    expect(spans(made).at(-1)![1]).toBeCloseTo(160);
  });

  test('a damaged count does not keep the layout busy; margins beyond the page leave some room', () => {
    const made = new SectPr();
    // The count is stored as given, but the layout must not build a record for each of two billion
    // columns.
    made.Set_Columns_Num(2 ** 31 - 1);
    expect(spans(made).length).toBeLessThan(200);
    made.Set_Columns_Num(0);
    // The right margin would end the text at 60, left of its start at 150. The frame keeps a width
    // of 10 instead, and a count of 0 still gives one column.
    made.SetPageMargins(150, undefined, 150);
    expect(spans(made)).toEqual([[150, 160]]);
  });

  test('own widths follow each other; without any there is one column', () => {
    const made = new SectPr();
    made.Set_Columns_EqualWidth(false);
    expect(spans(made)).toEqual([[30, 200.9]]);
    // Set in reverse order on purpose of the index: column 1 comes before column 0 exists, yet the
    // layout goes by index. Column 0 ends at 30 + 100 = 130, and its space of 15 puts the next one
    // at 145.
    made.Set_Columns_Col(1, 50, 0);
    made.Set_Columns_Col(0, 100, 15);
    expect(spans(made)).toEqual([
      [30, 130],
      [145, 195],
    ]);
    expect([made.GetColumnCount(), made.GetColumnWidth(1), made.GetColumnSpace(0)]).toEqual([2, 50, 15]);
  });

  // Pairs of width and space, then the widths that result. In the first row 150 - 110 leaves 40
  // for the last column; in the second the last one grows from 50 to 90 to fill the frame. Where a
  // column with its space uses up the frame, as 100 + 60 or 200 does, the columns behind it are
  // dropped and it takes the full 150.
  test.each([
    [
      [100, 10, 100, 0],
      [100, 40],
    ],
    [
      [50, 10, 50, 0],
      [50, 90],
    ],
    [[100, 60, 30, 0], [150]],
    [[200, 0, 30, 0], [150]],
  ])('the dialog gives %j in a frame of 150', (given, widths) => {
    const made = new SectPr();
    made.SetPageMargins(30, undefined, 30);
    const props = new CDocumentColumnsProps();
    props.put_EqualWidth(false);
    for (let i = 0; i < given.length; i += 2) props.put_ColByValue(given[i]!, given[i + 1]!);
    made.SetColumnProps(props);
    expect(made.Columns.Cols.map(({ W }) => W)).toEqual(widths);
  });

  test('the dialog sees small differences of width, but not of spaces, as none', () => {
    const made = new SectPr();
    made.Set_Columns_EqualWidth(false);
    made.Set_Columns_Col(0, 50, 10);
    const props = new CDocumentColumnsProps();
    props.fromSectPr(made);
    // A width that is off by 0.017 still counts as equal, while a space that is off by only 0.001
    // does not.
    props.put_Col(0, 50.017, 10);
    expect(made.IsEqualColumnProps(props)).toBe(true);
    props.put_Col(0, 50, 10.001);
    expect(made.IsEqualColumnProps(props)).toBe(false);
  });
});

test('a page turns with its margins, or alone', () => {
  const made = new SectPr();
  // With false only the orientation changes: the page stays 210 wide and the size has to be set
  // separately.
  made.SetOrientation(PageLandscape, false);
  expect(made.GetPageWidth()).toBe(210);
  made.SetPageSize(297, 210);
  made.SetPageMargins(10, 20, 30, 40);
  // Turning moves each margin on by one side: top 20 becomes left, right 30 top, bottom 40 right
  // and left 10 bottom. The frame then ends at 210 - 40 = 170 and 297 - 10 = 287.
  made.SetOrientation(PagePortrait, true);
  expect([made.GetPageWidth(), made.GetPageHeight(), ...frameOf(made)]).toEqual([210, 297, 20, 30, 170, 287]);
  // Turns the other way round, so that there and back gives the first margins again: 297 - 30 =
  // 267 and 210 - 40 = 170.
  made.SetOrientation(PageLandscape, true);
  expect(frameOf(made)).toEqual([10, 20, 267, 170]);
});

test('every property comes back by undo and redo, travels, and is copied', () => {
  const header = headerFooter('header');
  // Registered so that a change read from bytes can find the header by its id.
  g_oTableId.Add(header, 'header');
  const border = new CDocumentBorder();
  border.Value = border_Single;
  const made = section();
  const state = (one: SectPr): string => {
    // The id is left out because a copy has its own. The rest is compared as text, in which
    // properties that are undefined do not appear.
    const { Id: _, ...rest } = one;
    return JSON.stringify(rest);
  };
  const before = state(made);
  made.Set_Type(c_oKweSectionBreakType.OddPage);
  made.SetOrientation(PageLandscape, true);
  made.SetPageMarginHeader(7);
  made.SetPageMarginFooter(8);
  made.SetGutter(3);
  made.SetGutterRTL(true);
  made.Set_Borders_Top(border);
  made.Set_Borders_Display(section_borders_DisplayFirstPage);
  made.SetPageNumStart(5);
  made.SetPageNumFormat(c_oKweNumberingFormat.LowerRoman);
  made.SetPageNumChapStyle(1);
  made.SetPageNumChapSep(2);
  made.Set_HdrFtr(true, true, true, header);
  made.Set_TitlePage(true);
  made.Set_Columns_EqualWidth(false);
  made.Set_Columns_Col(0, 20, 3);
  made.SetFootnotePos(c_oKweFootnotePos.BeneathText);
  made.SetEndnoteNumStart(4);
  made.SetLineNumbers(5, 6, 7, 1);
  const after = state(made);
  expect(made.GetHdrFtrInfo(header)).toEqual({ Header: true, First: true, Even: false });

  const copy = new SectPr();
  copy.Copy(made);
  expect(state(copy)).toBe(after);

  // Copying recorded changes of the copy in the same list; only those of the first section may be
  // undone here.
  const changes = recorded.filter((change) => change.GetClass() === made);
  // Backward, because a later change holds as its old value what an earlier one has set. The
  // reversed list is a new one, so the redo below still runs forward.
  for (const change of changes.toReversed()) change.Undo();
  expect(state(made)).toBe(before);
  for (const change of changes) {
    const memory = new CMemory();
    change.WriteToBinary(memory);
    // The type is handed over beside the bytes: it picks the class of the change, which then reads
    // its values and redoes them without the original change object.
    const arrived = createChange(change.Type, made)!;
    arrived.ReadFromBinary(new FT_Stream2(memory.GetData()));
    arrived.Redo();
  }
  expect(state(made)).toBe(after);
});

test('small moves of margins and equal line numbers record nothing', () => {
  const made = section();
  // Moves of 0.001 and 0.0005 are too small to count, so repeated rounding does not fill the
  // history.
  made.SetPageMargins(10.001, 20, 29.9995);
  expect(recorded).toHaveLength(0);
  made.SetLineNumbers(1, 2, 3, 0);
  made.SetLineNumbers(1, 2, 3, 0);
  expect(recorded).toHaveLength(1);
});

test('a whole section travels to co-authors', () => {
  const document = new TestDocument();
  // The section refers to its document, which must be known by its id for the arriving section to
  // point to the same one.
  g_oTableId.Add(document, document.Get_Id());
  const made = section(document);
  made.Set_Type(c_oKweSectionBreakType.Continuous);
  made.Set_Columns_Num(2);
  made.SetPageNumStart(9);
  made.SetFootnoteNumStart(3);
  made.SetGutterRTL(true);
  const memory = new CMemory();
  made.Write_ToBinary2(memory);
  // Makes a new object from the bytes and enters it under the id of the sent one, which it
  // replaces in the table.
  const arrived = g_oTableId.Read_Class_FromBinary(new FT_Stream2(memory.GetData())) as SectPr;
  expect(arrived).toEqual(made);
  expect(g_oTableId.Get_ById(made.Id)).toBe(arrived);
});

test('notes are numbered as the section says, else as the document does, else as usual', () => {
  // The document gives only a first number. The formats are therefore looked up one step further,
  // in the defaults, where footnotes and endnotes differ.
  const document = Object.assign(new TestDocument(), { Footnotes: { FootnotePr: { NumStart: 7 } } });
  const made = new SectPr(document as unknown as TestDocument);
  expect([made.GetFootnoteNumStart(), made.GetFootnoteNumFormat(), made.GetEndnoteNumFormat()]).toEqual([
    7,
    c_oKweNumberingFormat.Decimal,
    c_oKweNumberingFormat.LowerRoman,
  ]);
  made.SetFootnoteNumStart(2);
  expect(made.GetFootnoteNumStart()).toBe(2);
});

test('headers without any element go, headers with an empty paragraph stay', () => {
  const made = section();
  const [empty, one] = [headerFooter('empty', [], 0), headerFooter('one')];
  made.Set_Header_First(empty);
  made.Set_Footer_Even(one);
  made.Set_Header_Default(one);
  made.RemoveEmptyHdrFtrs();
  // One object stands in two slots, and each slot counts.
  expect(made.GetAllHdrFtrs()).toEqual([one, one]);
  // Clears only the header slot; the same object stays as the footer of even pages. Null, or a
  // header that the section does not hold, changes nothing.
  made.RemoveHeader(one);
  expect([made.HeaderDefault, made.FooterEven]).toEqual([null, one]);
  made.RemoveHeader(null);
  made.RemoveHeader(empty);
  made.RemoveAllHdrFtr();
  expect(made.IsAllHdrFtrNull()).toBe(true);
});

test('what the file says beyond the settings comes with a copy, and goes with its undoing', () => {
  const [made, other] = [new SectPr(), new SectPr()];
  // Plain assignment, which records nothing. Only the copy does, so undoing all recorded changes
  // leads back to item 90.
  made.kept = [{ item: 90, bytes: Uint8Array.of(1) }];
  other.kept = [{ item: 91, bytes: Uint8Array.of(2) }];
  made.Copy(other);
  expect(made.kept).toEqual(other.kept);
  for (const change of recorded.toReversed()) change.Undo();
  expect(made.kept).toEqual([{ item: 90, bytes: Uint8Array.of(1) }]);
});

describe('what a change lays out again', () => {
  /** Sections 0 to 5 end with a, b, c, d, e and the document. */
  const document = (): TestDocument => {
    // The index is built and the log emptied beforehand, so that the log holds only what the
    // tested change causes.
    const made = new TestDocument('a| b| c| d| e| f');
    made.SectionsInfo.Update();
    made.log.length = 0;
    return made;
  };
  const heard = (made: TestDocument, change: (section: SectPr) => void, index: number): string[] => {
    recorded.length = 0;
    change(made.SectionsInfo.GetSectPrByIndex(index)!);
    // Asked for by hand, since the replaced Add only collects the changes.
    for (const one of recorded) one.RefreshRecalcData();
    return made.log;
  };

  test('a section from its first element on', () => {
    expect(heard(document(), (section) => section.SetGutter(3), 0)).toEqual(['start', 'section 0']);
    expect(heard(document(), (section) => section.SetGutter(3), 2)).toEqual(['c', 'section 2']);
    expect(heard(document(), (section) => section.SetGutter(3), 5)).toEqual(['f', 'section 5']);
  });

  test('a first-page header only where it is shown', () => {
    const made = document();
    const sections = [0, 1, 2, 3, 4, 5].map((i) => made.SectionsInfo.GetSectPrByIndex(i)!);
    // Section 1 has no title page and does not show its own new header. Section 2 does and names
    // none, so it takes over the one from section 1 and is laid out from c on. Section 4 has its
    // own, which section 5 takes over in turn, so neither is touched.
    for (const i of [2, 4, 5]) sections[i]!.Set_TitlePage(true);
    sections[4]!.Set_Header_First(headerFooter('own'));
    expect(heard(made, (section) => section.Set_Header_First(headerFooter('new')), 1)).toEqual(['c', 'section 1']);
  });

  test('nothing for a section that the document does not hold', () => {
    const made = document();
    // It knows the document, but no paragraph carries it and the index does not list it, so there
    // is no place from which to lay out again.
    const alone = new SectPr(made);
    alone.SetGutter(3);
    for (const one of recorded) one.RefreshRecalcData();
    expect(made.log).toEqual([]);
  });
});
