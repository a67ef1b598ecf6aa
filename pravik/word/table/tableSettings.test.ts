/*
 * Checks settings of whole tables, rows and areas of cells on small documents built from arrays of
 * texts. Each test changes a table through its own methods or applyTable, and then reads back
 * stored borders, heights, margins or compiled text properties. Where results depend on the
 * layout, the document is recalculated between the change and the reading.
 */
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { edit, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { table } from '../../../tests/tables.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { styletype_Table } from '../../common/base/codes/binary/documentProperties.ts';
import { border_None, border_Single } from '../../common/base/codes/borders.ts';
import { linerule_AtLeast, linerule_Exact } from '../../common/base/codes/textFormatting.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { applyTable, readTable } from '../api/tables/wholeTableSettings.ts';
import { CTableProp } from '../interface/tableRecords.ts';
import { CStyle } from '../styles/CStyle.ts';
import { CStyles } from '../styles/CStyles.ts';
import type { CTable } from './CTable.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const line = (Value: number): CDocumentBorder => Object.assign(new CDocumentBorder(), { Value });

/** The borders that cells set themselves, in the order top, right, bottom, left: a line, none, or nothing. */
const shown = (made: CTable): string[] =>
  made.Content.map(({ Content }) =>
    Content.map(({ Pr: { TableCellBorders: own } }) =>
      [own.Top, own.Right, own.Bottom, own.Left]
        .map((border) => (border ? (border.Value === border_Single ? '1' : '0') : '.'))
        .join(''),
    ).join(' '),
  );

// Each expected string is a row, each group of four marks a cell. In the first table a and b get a
// line on their right and none below. So c has the line on its left as well, and d and e have
// "none" on top, because neighbours store the shared edge too. In the merged table, a has no
// bottom of its own: the cell below it carries that, and g the matching top.
it.each([
  [
    'a row',
    [
      ['a', 'b', 'c'],
      ['d', 'e', 'f'],
    ],
    ['.10. .101 ...1', '0... 0... ....'],
  ],
  [
    'merged cells',
    [
      ['a', 'b', 'c'],
      ['^', 'e', 'f'],
      ['g', 'h', 'i'],
    ],
    ['.1.. .101 ...1', '.10. 0..1 ....', '0... .... ....'],
  ],
])('sets the borders of %s, also for the cells on the other side', (_name, rows, expected) => {
  const document = doc([100, 200], table([20, 20, 20], rows), p('after'));
  document.RecalculateAllAtOnce(true);
  const made = document.Content[0] as CTable;
  // Only the first row is sliced, so cellsOfMerge has to add the lower part of a merged cell to
  // the area.
  const area = made.Content[0]!.Content.slice(0, 2).flatMap((cell) => cell.cellsOfMerge());
  made.setAreaBorders(area, { Right: line(border_Single), Bottom: line(border_None), InsideV: line(border_Single) });
  expect(shown(made)).toEqual(expected);
});

it('sets borders and margins on the side that people see, also where columns run from right to left', () => {
  const document = doc([100, 200], table([20, 20, 20], [['a', 'b', 'c']]), p('after'));
  const made = document.Content[0] as CTable;
  made.SetPr(Object.assign(made.Pr.Copy(), { BidiVisual: true }));
  document.RecalculateAllAtOnce(true);
  const area = [made.Content[0]!.Content[1]!];
  // Columns run from right to left, so the cell seen to the right of b is a. The line is therefore
  // stored as the left of b and the right of a, while getAreaBorders names it Right again.
  made.setAreaBorders(area, { Right: line(border_Single) });
  expect(shown(made)).toEqual(['.1.. ...1 ....']);
  expect(made.getAreaBorders(area).Right[0]!.Value).toBe(border_Single);
  const asked = Object.assign(new CTableProp(), { TableMargins: { Left: 1, Right: 5 } });
  applyTable(made, asked);
  document.RecalculateAllAtOnce(true);
  // The gap at the end of the laid out cell shows which side got which margin: it would be 1
  // instead of 5 if the two were swapped.
  const { X_cell_end, X_content_end } = made.Content[0]!.Content[0]!.Metrics;
  expect(X_cell_end - X_content_end).toBeCloseTo(5);
  const read = new CTableProp();
  readTable(made, read);
  expect([read.TableMargins, read.CellMargins]).toMatchObject([asked.TableMargins, asked.TableMargins]);
});

it('gives rows another height, which is exact where the old one was', () => {
  const document = doc([100, 200], table([20], [['a'], ['b']]), p('after'));
  const made = document.Content[0] as CTable;
  // Only the first row gets a rule beforehand. It has to stay exact when its height goes from 5 to
  // 10, while the other row ends up with "at least".
  made.Content[0]!.Set_Height(5, linerule_Exact);
  document.RecalculateAllAtOnce(true);
  made.SelectAll();
  made.setRowHeights(10);
  expect(made.Content.map((row) => [Math.round(row.Get_Height().Value), row.Get_Height().HRule])).toEqual([
    [10, linerule_Exact],
    [10, linerule_AtLeast],
  ]);
});

it('gives texts the looks of another style of the table, and of the rows that it sets apart', () => {
  const document = doc([100, 200], table([20], [['head'], ['b']]), p('after'));
  document.Styles = new CStyles();
  const made = document.Content[0] as CTable;
  const style = new CStyle('Heads', null, null, styletype_Table);
  style.Set_TableFirstRow({ TextPr: { Bold: true } });
  document.Styles.Add(style);
  // Gives one value for each row, from the first paragraph of its first cell. It recalculates
  // first, so that the values belong to the current style and look.
  const bold = (): unknown[] => {
    document.RecalculateAllAtOnce(true);
    return made.Content.map(
      ({ Content }) => Content[0]!.Content.GetFirstParagraph()!.Get_CompiledPr2(false).TextPr.Bold,
    );
  };
  // The starting point: nothing is bold before the table has the style, so what follows comes from
  // the style.
  expect(bold()).toEqual([false, false]);
  made.Set_TableStyle(style.Id);
  expect(bold()).toEqual([true, false]);
  // A row marked as header takes the look of the first row too, though it is the second one.
  expect(edit(() => made.Content[1]!.SetHeader(true), bold)).toEqual([true, true]);
  // The mark is taken off again, so that the last check depends on the FirstRow switch alone. With
  // that off, even the top row loses its bold.
  made.Content[1]!.SetHeader(false);
  made.Set_TableLook(Object.assign(made.Get_TableLook().Copy(), { FirstRow: false }));
  expect(bold()).toEqual([false, false]);
});
