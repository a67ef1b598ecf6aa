import { beforeEach, expect, test } from 'vitest';
import { type CellText, table, wide } from '../../../tests/tables.ts';
import { doc } from '../../../tests/wordDocument.ts';
import { border_Single } from '../../common/base/codes/borders.ts';
import { tbllayout_Fixed, vmerge_Continue, vmerge_Restart } from '../../common/base/codes/textFormatting.ts';
import { resetIds } from '../../common/base/globals.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import { CTable } from './CTable.ts';

beforeEach(resetIds);

const tableOf = (widths: readonly number[], rows: readonly (readonly CellText[])[]): CTable =>
  table(widths, rows, (made) => made.Set_TableLayout(tbllayout_Fixed))(doc([200, 200]));

test('vertical merges are followed at one slot: where it begins and how wide it is', () => {
  const made = tableOf(
    [10, 10, 10],
    [
      ['a', 'b', 'c'],
      ['^', wide('d', 2)],
      ['^', '^', '^'],
      ['e', '^', 'f'],
      ['^', 'g', 'h'],
    ],
  );
  const at = (row: number, cell: number) => made.Content[row]!.Content[cell]!;
  expect(made.Internal_GetVertMergeCount(0, 0, 1)).toBe(3);
  expect([2, 1, 0].map((row) => made.Internal_GetVertMergeCountUp(row, 0, 1))).toEqual([3, 2, 1]);
  expect(made.Internal_Get_EndMergedCell(0, 0, 1)).toBe(at(2, 0));
  expect(made.Internal_Get_StartMergedCell(2, 0, 1)).toBe(at(0, 0));
  expect(made.private_GetMergedCells(4, 0, 1)).toEqual([at(3, 0), at(4, 0)]);
  // The cell above is wider: nothing there can be continued.
  expect(made.Internal_GetVertMergeCount(1, 1, 2)).toBe(1);
  made.CorrectVMerge();
  expect(at(2, 0).GetVMerge()).toBe(vmerge_Continue);
  expect(at(2, 1).GetVMerge()).toBe(vmerge_Restart);
  expect(at(3, 1).GetVMerge()).toBe(vmerge_Continue);
  expect(made.GetColumn(9, 0).map((cell) => made.Content.indexOf(cell.Row!))).toEqual([0, 1, 2, 3, 4]);
});

test('cells are found by their columns, beside the empty ones before them', () => {
  const made = tableOf([10, 10, 10, 10], [['a', wide('b', 2)]]);
  const row = made.Content[0]!;
  row.Set_Before(1, { W: 10, Type: 1 });
  expect([0, 1, 2, 3].map((column) => made.private_GetCellIndexByStartGridCol(0, column))).toEqual([-1, 0, 1, -1]);
  expect([0, 1, 2, 3].map((column) => made.private_GetCellIndexByStartGridCol(0, column, true))).toEqual([-1, 0, 1, 1]);
  made.private_RecalculateGrid();
  expect(made.private_GetRowsInfo()).toEqual([
    [
      { W: 10, Type: -1, GridSpan: 1 },
      { W: 10, Type: 0, GridSpan: 1 },
      { W: 20, Type: 0, GridSpan: 1 },
    ],
  ]);
});

test('cells that files mark as joined become one, inside the grid', () => {
  const made = tableOf([10, 10, 10], [['a', 'b', wide('c', 2)]]);
  const [first, second, third] = made.Content[0]!.Content;
  for (const cell of [second!, third!]) cell.SetHMerge(vmerge_Continue);
  made.CorrectHMerge();
  expect(made.Content[0]!.Content).toEqual([first]);
  expect([first!.GetGridSpan(), first!.GetW().W]).toEqual([3, 30]);
});

test('only a moved column counts as a change of the grid', () => {
  const made = tableOf([10, 20], [['a', 'b']]);
  made.bPresentation = true;
  made.private_RecalculateGrid();
  made.TableGrid = [10.0005, 20];
  expect(made.IsChangedTableGrid()).toBe(false);
  made.TableGrid = [10.003, 20];
  expect(made.IsChangedTableGrid()).toBe(true);
  made.TableGrid = [10, 20, 5];
  expect(made.IsChangedTableGrid()).toBe(false);
});

const border = (size: number, color: readonly [number, number, number] = [0, 0, 0]): CDocumentBorder =>
  Object.assign(new CDocumentBorder(), { Value: border_Single, Size: size, Color: new CDocumentColor(...color) });
const none = new CDocumentBorder();
const half = border(0.5);

test.each([
  // first, second, flags, whether the first wins
  ['any before none', half, none, [], true],
  ['none of a cell before one of the table', none, half, [false, true], true],
  ['the wider one', border(0.5), border(1, [255, 255, 255]), [], false],
  ['the darker one', border(0.5, [255, 0, 0]), border(0.5, [0, 128, 0]), [], true],
  ['less green and blue where both are as dark', border(0.5, [0, 0, 255]), border(0.5, [255, 0, 0]), [], false],
  ['the first of two like ones', border(0.5), border(0.5), [], true],
] as const)('of two borders on one line wins %s', (_, first, second, flags, isFirst) => {
  const made = new CTable();
  const [isTableFirst, isTableSecond] = flags as readonly boolean[];
  expect(made.private_ResolveBordersConflict(first, second, isTableFirst, isTableSecond)).toBe(
    isFirst ? first : second,
  );
});

test('in slides, a cell below the top of its merged cell gives way', () => {
  const made = new CTable(null, null, true, 0, 0, [], true);
  const wideOne = border(2);
  expect(made.private_ResolveBordersConflict(wideOne, half, false, false, false, true)).toBe(half);
});

test('inside a table the wider border of two neighbours stands, and merged cells have none between them', () => {
  const made = tableOf(
    [10, 10],
    [
      ['a', 'b'],
      ['^', 'c'],
    ],
  );
  made.Set_TableBorder_Top(half);
  made.Set_TableBorder_InsideH(half);
  made.Set_TableBorder_InsideV(half);
  made.Content[0]!.Content[1]!.Set_Border(border(2), 2);
  made.Content[0]!.Content[0]!.Set_Border(border(1), 1);
  made.private_RecalculateGrid();
  made.private_RecalculateBorders();
  const sizes = (name: 'Top' | 'Left' | 'Right', row: number, cell: number) =>
    made.Content[row]!.Content[cell]!.BorderInfo[name]!.map((one) => one.GetWidth());
  expect(sizes('Top', 0, 0)).toEqual([0.5]);
  expect(sizes('Top', 1, 0)).toEqual([0]);
  expect(sizes('Top', 1, 1)).toEqual([2]);
  expect(sizes('Left', 0, 1)).toEqual([1]);
  expect(sizes('Right', 0, 1)).toEqual([0]);
  expect(made.Get_MaxTopBorder(1)).toBe(2);
});
