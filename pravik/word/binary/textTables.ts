import {
  c_oSerDocTableType as D,
  c_oSer_tblpPrType2 as Float,
  c_oSerPaddingType as Padding,
  c_oSerProp_tblPrType as T,
} from '../../common/base/codes/documentProperties.ts';
import { c_oKweHAnchor, c_oKweVAnchor, tblwidth_Mm } from '../../common/base/codes/textFormatting.ts';
import { closeItem, type Framing, items, properties } from '../../common/base/memory/itemFraming.ts';
import { g_dKoef_mm_to_twips, g_dKoef_twips_to_mm } from '../../common/base/units.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import { CTablePr } from '../properties/CTablePr.ts';
import { CTable } from '../table/CTable.ts';
import type { CTableCell } from '../table/CTableCell.ts';
import { CTableLook } from '../table/CTableLook.ts';
import { CTableRow } from '../table/CTableRow.ts';
import type { ItemInput, ItemOutput } from './ItemList.ts';
import { cellItems, rowItems, tableItems } from './tableItems.ts';

/** Reads the flow of a cell. */
export type ReadFlow = (length: number, owner: CDocumentContentBase) => CDocumentContentElementBase[];
/** Reads what a control around rows or cells holds. */
export type ReadControl = (length: number, read: (length: number) => void) => void;

const lookBits = { FirstRow: 0x20, LastRow: 0x40, FirstCol: 0x80, LastCol: 0x100, noHBand: 0x200, noVBand: 0x400 };

export const lookOf = (word: number): CTableLook =>
  new CTableLook(
    (word & lookBits.FirstCol) !== 0,
    (word & lookBits.FirstRow) !== 0,
    (word & lookBits.LastCol) !== 0,
    (word & lookBits.LastRow) !== 0,
    (word & lookBits.noHBand) === 0,
    (word & lookBits.noVBand) === 0,
  );

export const lookWord = (look: CTableLook): number =>
  (look.FirstRow ? lookBits.FirstRow : 0) |
  (look.LastRow ? lookBits.LastRow : 0) |
  (look.FirstCol ? lookBits.FirstCol : 0) |
  (look.LastCol ? lookBits.LastCol : 0) |
  (look.BandHor ? 0 : lookBits.noHBand) |
  (look.BandVer ? 0 : lookBits.noVBand);

/** The distances of a floating table from the text around it. */
const sides = {
  [Padding.leftTwips]: 'L',
  [Padding.topTwips]: 'T',
  [Padding.rightTwips]: 'R',
  [Padding.bottomTwips]: 'B',
} as const;

function readPlace({ stream }: ItemInput, length: number, table: CTable): void {
  const { PositionH, PositionV } = table;
  const horizontal = { ...PositionH, RelativeFrom: c_oKweHAnchor.Text as number };
  const vertical = { ...PositionV, RelativeFrom: c_oKweVAnchor.Text as number };
  const distance = { L: 0, T: 0, R: 0, B: 0 };
  const mm = (): number => stream.GetLong() * g_dKoef_twips_to_mm;
  properties.read(stream, length, (item, size) => {
    switch (item) {
      case Float.HorzAnchor:
        horizontal.RelativeFrom = stream.GetUChar();
        break;
      case Float.VertAnchor:
        vertical.RelativeFrom = stream.GetUChar();
        break;
      case Float.TblpXTwips:
        if (!horizontal.Align) horizontal.Value = mm();
        break;
      case Float.TblpXSpec:
        Object.assign(horizontal, { Align: true, Value: stream.GetUChar() });
        break;
      case Float.TblpYTwips:
        if (!vertical.Align) vertical.Value = mm();
        break;
      case Float.TblpYSpec:
        Object.assign(vertical, { Align: true, Value: stream.GetUChar() });
        break;
      case Float.Paddings:
        properties.read(stream, size, (side) => {
          const name = sides[side as keyof typeof sides];
          if (name) distance[name] = mm();
        });
        break;
      default:
    }
  });
  table.Set_Inline(false);
  table.Set_PositionH(horizontal.RelativeFrom, horizontal.Align, horizontal.Value);
  table.Set_PositionV(vertical.RelativeFrom, vertical.Align, vertical.Value);
  table.Set_Distance(distance.L, distance.T, distance.R, distance.B);
}

function readProperties(input: ItemInput, length: number, table: CTable): void {
  const { stream, result } = input;
  const start = stream.cur;
  table.SetPr(tableItems.read(input, length, new CTablePr()));
  stream.Seek2(start);
  items.read(stream, length, (item, size) => {
    if (item === T.Style) table.Set_TableStyle(result.styleId(stream.GetString2LE(size)) ?? null);
    else if (item === T.Look) table.Set_TableLook(lookOf(stream.GetLong()));
    else if (item === T.tblpPr2) readPlace(input, size, table);
  });
}

const floating = (table: CTable): readonly (readonly [item: number, value: number, isByte: boolean])[] => {
  const { PositionH: h, PositionV: v } = table;
  const long = (value: number): number => Math.round(value * g_dKoef_mm_to_twips);
  return [
    [Float.HorzAnchor, h.RelativeFrom, true],
    [Float.VertAnchor, v.RelativeFrom, true],
    h.Align ? [Float.TblpXSpec, h.Value, true] : [Float.TblpXTwips, long(h.Value), false],
    v.Align ? [Float.TblpYSpec, v.Value, true] : [Float.TblpYTwips, long(v.Value), false],
  ];
};

function writePlace({ memory }: ItemOutput, table: CTable): void {
  const mark = items.open(memory, T.tblpPr2);
  for (const [item, value, isByte] of floating(table))
    if (isByte) properties.byte(memory, item, value);
    else properties.long(memory, item, value);
  const paddings = properties.open(memory, Float.Paddings);
  for (const [item, side] of Object.entries(sides))
    properties.long(memory, Number(item), Math.round(table.Distance[side] * g_dKoef_mm_to_twips));
  closeItem(memory, paddings);
  closeItem(memory, mark);
}

/** Writes a table; the flows of its cells are written by `writeFlow`. */
export function writeTable(out: ItemOutput, table: CTable, writeFlow: (content: CDocumentContentBase) => void): void {
  const { memory, params } = out;
  const within = (framing: Framing, item: number, write: () => void): void => {
    const mark = framing.open(memory, item);
    write();
    closeItem(memory, mark);
  };
  within(items, D.tblPr, () => {
    if (table.TableStyle) items.text(memory, T.Style, params.fileStyleId(table.TableStyle));
    if (!table.Inline) writePlace(out, table);
    tableItems.write(out, table.Pr);
    items.long(memory, T.Look, lookWord(table.TableLook));
  });
  within(items, D.tblGrid, () => {
    for (const width of table.TableGrid)
      properties.long(memory, D.tblGrid_ItemTwips, Math.round(width * g_dKoef_mm_to_twips));
  });
  within(items, D.Content, () => {
    for (const row of table.Content)
      within(items, D.Row, () => {
        within(items, D.Row_Pr, () => rowItems.write(out, row.Pr));
        within(items, D.Row_Content, () => {
          for (const cell of row.Content)
            within(items, D.Cell, () => {
              within(items, D.Cell_Pr, () => cellItems.write(out, cell.Pr));
              within(items, D.Cell_Content, () => writeFlow(cell.Content));
            });
        });
      });
  });
}

/** Reads a table. Rows without cells are left out; so is a table without rows. */
export function readTable(
  input: ItemInput,
  length: number,
  owner: CDocumentContentBase,
  readFlow: ReadFlow,
  readControl: ReadControl,
): CTable | null {
  const { stream } = input;
  const table = new CTable(null, owner);
  const grid: number[] = [];

  const readCell = (size: number, cell: CTableCell): void =>
    items.read(stream, size, (item, inner) => {
      if (item === D.Cell_Pr) cell.Set_Pr(cellItems.read(input, inner, cell.Pr.Copy()));
      else if (item === D.Cell_Content) {
        const blocks = readFlow(inner, cell.Content);
        if (blocks.length) cell.Content.TakeContent(blocks);
      }
    });

  const readCells = (size: number, row: CTableRow): void =>
    items.read(stream, size, (item, inner) => {
      if (item === D.Cell) readCell(inner, row.Add_Cell(row.Content.length, row, null, false));
      else if (item === D.Sdt) readControl(inner, (content) => readCells(content, row));
    });

  const readRow = (size: number): void => {
    const row = new CTableRow(table);
    items.read(stream, size, (item, inner) => {
      if (item === D.Row_Pr) row.Set_Pr(rowItems.read(input, inner, row.Pr.Copy()));
      else if (item === D.Row_Content) readCells(inner, row);
    });
    if (row.Content.length) table.Content.push(row);
  };

  const readRows = (size: number): void =>
    items.read(stream, size, (item, inner) => {
      if (item === D.Row) readRow(inner);
      else if (item === D.Sdt) readControl(inner, readRows);
    });

  items.read(stream, length, (item, size) => {
    if (item === D.tblPr) readProperties(input, size, table);
    else if (item === D.tblGrid)
      properties.read(stream, size, (part) => {
        if (part === D.tblGrid_ItemTwips) grid.push(stream.GetLong() * g_dKoef_twips_to_mm);
        else if (part === D.tblGrid_Item) grid.push(stream.GetDoubleLE());
      });
    else if (item === D.Content) readRows(size);
  });
  if (table.Content.length === 0) return null;
  table.SetTableGrid(completeGrid(table, grid));
  table.Rows = table.Content.length;
  table.Cols = table.TableGrid.length;
  table.Internal_ReIndexing();
  table.CurCell = table.Content[0]!.Content[0]!;
  const cells = table.Content.flatMap((row) => row.Content);
  if (cells.some(({ Pr }) => Pr.HMerge !== undefined)) table.CorrectHMerge();
  if (cells.some(({ Pr }) => Pr.VMerge !== undefined)) table.CorrectVMerge();
  return table;
}

const usualColumn = 20;

/** Files may leave out the grid, or columns of it: the cells then tell how wide they are. */
function completeGrid(table: CTable, grid: readonly number[]): number[] {
  const complete = [...grid];
  for (const row of table.Content) {
    let column = row.Pr.GridBefore ?? 0;
    for (const cell of row.Content) {
      const span = cell.Pr.GridSpan ?? 1;
      const { TableCellW } = cell.Pr;
      const width = TableCellW?.Type === tblwidth_Mm ? TableCellW.W / span : usualColumn;
      for (let index = complete.length; index < column + span; index++) complete[index] = width;
      column += span;
    }
  }
  return complete;
}
