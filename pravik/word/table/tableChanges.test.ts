/*
 * Checks that changes to a table can be undone, carried as bytes and applied again, and that
 * formatting records, copies and compiled looks follow. Before each test a new history is set
 * whose Add only collects changes in a list, so the tests undo, merge and load them by hand. The
 * helper open gives a table of two rows and two columns and then empties that list, which leaves
 * only what the test itself does.
 */
import { beforeEach, expect, test } from 'vitest';
import { table, textsOf } from '../../../tests/tables.ts';
import { doc } from '../../../tests/wordDocument.ts';
import { border_Single } from '../../common/base/codes/borders.ts';
import * as items from '../../common/base/codes/historyItems.ts';
import {
  align_Center,
  align_Right,
  linerule_Exact,
  tblwidth_Mm,
  textdirection_TBRL,
  vertalignjc_Center,
  vmerge_Continue,
} from '../../common/base/codes/textFormatting.ts';
import { g_oTableId, resetIds, setHistory } from '../../common/base/globals.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { CTableLook } from '../../common/formatting/table/CTableLook.ts';
import { CTableMargins } from '../../common/formatting/table/CTableMargins.ts';
import { CTableMeasurement } from '../../common/formatting/table/CTableMeasurement.ts';
import { CTableRowPr } from '../../common/formatting/table/CTableRowPr.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import { type CChangesBase, createChange } from '../../common/history/changes/CChangesBase.ts';
import { CChangesBaseProperty } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { CTable } from './CTable.ts';

let recorded: CChangesBase[];
beforeEach(() => {
  resetIds();
  recorded = [];
  // Nothing is merged or dropped on the way in: the list holds the changes in the order they were
  // made.
  setHistory(Object.assign(new CHistory(), { Add: (change: CChangesBase) => recorded.push(change) }));
});

function open(): CTable {
  const made = table(
    [10, 20],
    [
      ['a', 'b'],
      ['c', 'd'],
    ],
  )(doc([200, 200]));
  // Building the table records changes as well, and they would otherwise mix with those under
  // test.
  recorded.length = 0;
  return made;
}

const written = (change: CChangesBase): Uint8Array => {
  const writer = new CMemory();
  change.WriteToBinary(writer);
  // The copy has a buffer of its own that starts with the first byte; the reading of flags further
  // down relies on that when it goes through .buffer.
  return writer.GetData().slice();
};
const border = { Value: border_Single, Size: 1 } as const;

// Each action must alter something that state below collects, or the test fails at its first
// expectation. A case for another field needs that field in state as well.
test.each<[name: string, action: (made: CTable) => void]>([
  ['its place', (made) => made.Set_PositionH(1, true, 2)],
  ['its height on the page', (made) => made.Set_PositionV(2, false, 12.5)],
  ['its distance', (made) => made.Set_Distance(1, null, 3, null)],
  ['its width', (made) => made.Set_TableW(tblwidth_Mm, 50)],
  ['its margins', (made) => made.Set_TableCellMar(1, 2, undefined, 4)],
  ['its alignment', (made) => made.Set_TableAlign(2)],
  ['its indent', (made) => made.Set_TableInd(7)],
  ['a border', (made) => made.Set_TableBorder_InsideV(border)],
  ['its shading', (made) => made.Set_TableShd(0, 255, 0, 0)],
  ['its grid', (made) => made.SetTableGrid([5, 6, 7])],
  ['its grid before a tracked change', (made) => made.SetTableGridChange([5, 6])],
  ['its look', (made) => made.Set_TableLook(new CTableLook(false, true, true, false, false, true))],
  ['its rows', (made) => made.private_RemoveRow(0)],
  ['columns before a row', (made) => made.Content[0]!.Set_Before(1, { W: 10, Type: tblwidth_Mm })],
  ['columns after a row', (made) => made.Content[0]!.Set_After(1, undefined)],
  ['the spacing of a row', (made) => made.Content[0]!.Set_CellSpacing(1.5)],
  ['the height of a row', (made) => made.Content[0]!.Set_Height(10, linerule_Exact)],
  ['a heading', (made) => made.Content[0]!.SetHeader(true)],
  ['the tracked state of a row', (made) => made.Content[0]!.SetReviewType(1)],
  ['the cells of a row', (made) => made.Content[0]!.RemoveCell(1)],
  ['the span of a cell', (made) => made.Content[0]!.Content[0]!.SetGridSpan(2)],
  ['a merge', (made) => made.Content[1]!.Content[0]!.SetVMerge(vmerge_Continue)],
  ['the alignment in a cell', (made) => made.Content[0]!.Content[0]!.Set_VAlign(vertalignjc_Center)],
  ['the direction in a cell', (made) => made.Content[0]!.Content[0]!.Set_TextDirection(textdirection_TBRL)],
  ['no margins of a cell', (made) => made.Content[0]!.Content[0]!.Set_Margins(null)],
  [
    'a margin of a cell',
    (made) => {
      const margins = Object.assign(new CTableMargins(), { Left: new CTableMeasurement(tblwidth_Mm, 1) });
      made.Content[0]!.Content[0]!.Set_Margins(margins);
    },
  ],
  ['the shading of a cell', (made) => made.Content[0]!.Content[0]!.Set_Shd({ Value: 0, Fill: { r: 1, g: 2, b: 3 } })],
  ['the border of a cell', (made) => made.Content[0]!.Content[0]!.Set_Border(border, 1)],
])('a change of %s is undone, made again, and arrives at others', (_name, action) => {
  const made = open();
  // Passing through JSON gives a snapshot that later edits cannot reach. It also drops undefined
  // fields, so a field set back to undefined equals one that was never there.
  const state = (): unknown =>
    JSON.parse(
      JSON.stringify([
        made.Pr,
        made.PositionH,
        made.PositionV,
        made.Distance,
        made.TableGrid,
        made.TableGridChange,
        made.TableLook,
        made.Content.map((row) => [row.Id, row.Pr, row.ReviewType, row.Content.map((cell) => [cell.Id, cell.Pr])]),
      ]),
    );
  const before = state();
  action(made);
  const after = state();
  expect(after).not.toEqual(before);
  // Leaves out changes whose object is not found in the id table.
  const own = recorded.filter((change) => g_oTableId.Get_ById((change.Class as { Id: string }).Id));
  // Undone from last to first, on a copy, because reverse works in place and the loop below needs
  // the order in which they were made.
  for (const change of [...own].reverse()) change.Undo();
  expect(state()).toEqual(before);
  for (const change of own) {
    // Built from type and class alone, as at a receiver, so every value has to come from the
    // bytes. Writing it again must give the same bytes.
    const arrived = createChange(change.Type, change.Class)!;
    const bytes = written(change);
    arrived.ReadFromBinary(new FT_Stream2(bytes, bytes.length));
    expect(written(arrived)).toEqual(bytes);
    // Equal bytes show only that reading and writing agree with each other; this compares the
    // values read with those of the change that was sent.
    if (arrived instanceof CChangesBaseProperty && change instanceof CChangesBaseProperty)
      expect([arrived.isFrom(change.Old), arrived.isTo(change.New)]).toEqual([true, true]);
    // Applied to the table that was just undone, so these copies alone must bring it to the later
    // state.
    arrived.Load();
  }
  expect(state()).toEqual(after);
});

test('a table stands where its rows say until it is told itself', () => {
  const made = open();
  // The table has no alignment of its own yet, so the answer has to come from the rows. They keep
  // theirs when the table is told to centre, and the table's then goes first.
  for (const row of made.Content) row.Set_Pr(Object.assign(new CTableRowPr(), { Jc: align_Right }));
  expect(made.getAlignment()).toBe(align_Right);
  made.Set_TableAlign(align_Center);
  expect(made.getAlignment()).toBe(align_Center);
});

test('margins tell which sides they have, in the one record by what is missing, in the other by what is there', () => {
  const made = open();
  const cell = made.Content[0]!.Content[0]!;
  // Reads the first four bytes of the latest change as a little-endian number, so each expectation
  // must come straight after the call it is about.
  const flags = (): number => new DataView(written(recorded.at(-1)!).buffer).getInt32(0, true);
  made.Set_TableCellMar(1, 2, 3, 4);
  expect(flags()).toBe(240);
  cell.Set_Margins(Object.assign(new CTableMargins(), { Left: new CTableMeasurement(tblwidth_Mm, 1) }));
  // The change looked at goes from margins with only a left side to none at all.
  cell.Set_Margins(null);
  expect(flags()).toBe(258);
  // Null comes first so that the next change leads from null to a number.
  made.Content[0]!.Set_CellSpacing(null);
  made.Content[0]!.Set_CellSpacing(1.5);
  expect(flags()).toBe(8);
});

test('later changes of a row join the change of all its formatting', () => {
  const [row] = open().Content;
  // This change of the whole record is the one that the two after it are merged into.
  row!.Set_Pr(new CTableRowPr());
  const whole = recorded.at(-1)!;
  row!.Set_Height(12, linerule_Exact);
  row!.Set_Before(2, undefined);
  // Both ways of folding are used: the height goes through the map of fields, the columns before
  // the row through the branch for pairs.
  expect(recorded.slice(-2).map((later) => whole.Merge(later))).toEqual([true, true]);
  expect((whole as unknown as { New: CTableRowPr }).New).toMatchObject({ GridBefore: 2, Height: { Value: 12 } });
  row!.Set_Pr(new CTableRowPr());
  // A second change of the whole record is not taken up, so it stays a step of its own.
  expect([recorded.at(-1)!.Type, whole.Merge(recorded.at(-1)!)]).toEqual([items.historyitem_TableRow_Pr, false]);
});

test('a table travels whole, and is copied', () => {
  const made = open();
  // Set so that copying and reading have a style to carry over.
  made.Set_TableStyle('7');
  const copy = made.Copy(made.Parent);
  expect([textsOf(copy), copy.TableGrid, copy.TableStyle]).toEqual([textsOf(made), made.TableGrid, '7']);
  // The copy's current cell must be its own first cell, not one of the table it was made from.
  expect(copy.CurCell).toBe(copy.Content[0]!.Content[0]);
  const writer = new CMemory();
  made.Write_ToBinary2(writer);
  for (const row of made.Content) row.Write_ToBinary2(writer);
  const bytes = writer.GetData().slice();
  const reader = new FT_Stream2(bytes, bytes.length);
  const read = g_oTableId.Read_Class_FromBinary(reader) as CTable;
  // The grid is the one that open gave, with columns of 10 and 20.
  expect([read.Id, read.TableStyle, read.Inline, read.TableGrid]).toEqual([made.Id, '7', true, [10, 20]]);
  expect(read.Content).toEqual(made.Content);
});

test('a table that was looked at before it stood in a document has the look that it gets there', () => {
  const made = open();
  const { Parent: parent } = made;
  const look = (): object => made.Get_CompiledPr().TextPr;
  // A size to recognise the document's default by.
  parent!.Get_Styles()!.styles.Default!.TextPr.FontSize = 15;
  made.Set_Parent(null);
  // Compiles the look while the table has no parent, so there is an outdated result that could be
  // kept by mistake.
  made.Recalc_CompiledPr2();
  expect(look()).not.toMatchObject({ FontSize: 15 });
  // No recalculation is asked for here: setting the parent must by itself make the look compiled
  // before give way.
  made.Set_Parent(parent);
  expect(look()).toMatchObject({ FontSize: 15 });
});
