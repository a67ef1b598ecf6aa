/*
 * Checks that table settings survive the way from a record into a table and back, on a table of
 * two by two cells between two paragraphs. Most of the tests open a fresh table, apply a record
 * with few fields set, and read the table again through settingsOf. Those on widths and floating
 * lay the document out again in between, because the computed grid and the page bounds change with
 * the layout alone. The last one reads borders that were set on the cells directly.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { edit, useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { table } from '../../../../tests/tables.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import { border_Single } from '../../../common/base/codes/borders.ts';
import { c_oKweHAnchor, c_oKweXAlign, textdirection_BTLR } from '../../../common/base/codes/textFormatting.ts';
import { CorrectMMToTwips } from '../../../common/base/units.ts';
import { CImagePositionH } from '../../../common/format/interface/drawingProperties.ts';
import { CDocumentBorder } from '../../../common/formatting/CDocumentBorder.ts';
import { CMargins, CTableProp, cellMarginFlags } from '../../interface/tableRecords.ts';
import type { CTable } from '../../table/CTable.ts';
import { applyTable, readCellLooks, readTable } from './wholeTableSettings.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const square = [
  ['a', 'b'],
  ['c', 'd'],
];

/**
 * The table is the second element, behind the paragraph "before". It is laid out at once, because
 * computed column widths and places are read from the layout.
 */
function open(): CTable {
  const document = doc([100, 200], p('before'), table([20, 30], square), p('after'));
  document.RecalculateAllAtOnce(true);
  return document.Content[1] as CTable;
}
function settingsOf(made: CTable): CTableProp {
  const record = new CTableProp();
  readTable(made, record);
  return record;
}
/**
 * Fields that are not named keep the defaults of CTableProp, so applyTable sees them as not set.
 */
const given = (values: Partial<CTableProp>): CTableProp => Object.assign(new CTableProp(), values);

test.each<[string, Partial<CTableProp>]>([
  ['width in per cent', { TableWidth: { Value: 50, IsPercent: true } }],
  ['no width', { TableWidth: null }],
  ['fixed columns', { AutoFit: false }],
  ['space between cells', { CellSpacing: 1 }],
  ['the rows', { RowsHeader: true, RowsCanBreak: false }],
  ['the cells', { CellsVAlign: 1, CellsTextDirection: textdirection_BTLR, CellsNoWrap: true }],
  ['alternative text', { Title: 'Fruit', Description: 'What they cost' }],
])('%s is set, read again and taken back', (_name, values) => {
  const made = open();
  // Each reading makes a new anchor with new functions, and two of those are never equal, so it is
  // left out of the comparison.
  const read = (): object => ({ ...settingsOf(made), anchor: null });
  // Only the fields named in the case are compared; the others may have any value.
  expect(edit(() => applyTable(made, given(values)), read)).toMatchObject(values);
});

test('columns that fitted their text keep their widths when they are fixed', () => {
  const made = open();
  const layOut = (): void => (made.Parent as unknown as ReturnType<typeof doc>).RecalculateAllAtOnce(true);
  // Without widths of their own the cells leave it to their text how wide the columns get.
  for (const cell of made.Content.flatMap((row) => row.Content)) cell.SetW(undefined);
  layOut();
  const widths = [...made.TableGridCalc];
  // The table was made with columns of 20 and 30, so a width below 10 shows that the first one has
  // really shrunk to its letter.
  expect(widths[0]).toBeLessThan(10);
  applyTable(made, given({ AutoFit: false }));
  layOut();
  // A precision of 1 allows a difference of less than 0.05.
  expect(made.TableGridCalc).toEqual(widths.map((width) => expect.closeTo(width, 1)));
  const saved = made.TableGrid.map(CorrectMMToTwips);
  // Converted widths may come out larger than the computed ones, but not smaller by more than
  // 0.001, so the list of narrower columns must be empty.
  expect(saved.filter((width, column) => width < widths[column]! - 0.001)).toEqual([]);
});

test('a table begins to float where it stands, or where it is told', () => {
  const made = open();
  const before = made.Get_PageBounds(0);
  // The position is copied, so that a reading taken earlier does not change along with the table.
  const place = (): unknown => [made.Inline, { ...made.PositionH }];
  expect(edit(() => applyTable(made, given({ Floating: true })), place)).toEqual([
    false,
    { RelativeFrom: c_oKweHAnchor.Text, Align: false, Value: 0 },
  ]);
  // The new place shows in the bounds only after another layout; they must then be those the table
  // had in the text.
  (made.Parent as unknown as ReturnType<typeof doc>).RecalculateAllAtOnce(true);
  const { Left, Top } = made.Get_PageBounds(0);
  expect([Left, Top]).toEqual([expect.closeTo(before.Left, 1), expect.closeTo(before.Top, 1)]);
  const PositionH = Object.assign(new CImagePositionH(), {
    RelativeFrom: c_oKweHAnchor.Page,
    UseAlign: true,
    Align: c_oKweXAlign.Right,
  });
  applyTable(made, given({ PositionH }));
  // The record keeps the choice in UseAlign and the side in Align; the table keeps the choice in
  // Align and the side in Value.
  expect(made.PositionH).toEqual({ RelativeFrom: c_oKweHAnchor.Page, Align: true, Value: c_oKweXAlign.Right });
});

test('a table that began to float while changes were tracked stands in the text again once that is rejected', () => {
  const made = open();
  const document = made.Parent as unknown as ReturnType<typeof doc>;
  // Tracking has to be on before the record is applied, or there would be no change to reject.
  document.SetLocalTrackRevisions(true);
  applyTable(made, given({ Floating: true }));
  document.RejectAllRevisionChanges(true);
  expect(made.Inline).toBe(true);
});

test('cells have the margins of their table, their own, or different ones', () => {
  const made = open();
  const flag = (): number | undefined => settingsOf(made).CellMargins?.Flag;
  const margins = (values: Partial<CMargins>): CTableProp =>
    given({ CellMargins: Object.assign(new CMargins(), values) });
  // With the cursor in the first cell, the margins that follow are written to that cell alone.
  made.CurCell = made.Content[0]!.Content[0]!;
  expect(flag()).toBe(cellMarginFlags.ofTable);
  applyTable(made, margins({ Left: 5, Flag: cellMarginFlags.own }));
  expect([flag(), settingsOf(made).CellMargins?.Left]).toEqual([cellMarginFlags.own, 5]);
  // Both cells of the first row are selected now. One has 5 of its own and the other follows the
  // table, so the flag says different and the left margin is null.
  made.SelectRange(0, 0, 1, 0);
  expect([flag(), settingsOf(made).CellMargins?.Left]).toEqual([cellMarginFlags.different, null]);
  // What differs and isn't touched stays.
  applyTable(made, margins({ Flag: cellMarginFlags.different }));
  // All four sides of that record are null, so nothing was written: the first cell keeps its 5 and
  // the second still has no margins of its own.
  expect(made.Content[0]!.Content.map((cell) => cell.Pr.TableCellMar?.Left?.W)).toEqual([5, undefined]);
  applyTable(made, margins({ Flag: cellMarginFlags.ofTable }));
  expect(flag()).toBe(cellMarginFlags.ofTable);
});

test('borders that differ along a side are not known', () => {
  const made = open();
  const line = (Size: number): CDocumentBorder => Object.assign(new CDocumentBorder(), { Value: border_Single, Size });
  const cells = made.areaCells(true);
  made.setAreaBorders(cells, { Left: line(1), Top: line(1), InsideH: line(2) });
  // One of the two cells along the top now has a border of 3 where its neighbour has 1.
  made.Content[0]!.Content[0]!.Set_Border(line(3), 0);
  const record = new CTableProp();
  readCellLooks(made, cells, record);
  const { Left, Top, Right, InsideH } = record.CellBorders!;
  // Left is 1 in both rows and InsideH 2 throughout, so they are known. Top has no common size,
  // and Right, which was never set, reads as no border with the value 0.
  expect([Left?.Size, Top?.Size, Right?.Value, InsideH?.Size]).toEqual([1, undefined, 0, 2]);
});
