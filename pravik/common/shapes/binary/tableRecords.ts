import { CDocumentBorder } from '../../../word/properties/CDocumentBorder.ts';
import { CDocumentShd } from '../../../word/properties/CDocumentShd.ts';
import { CTableCellPr } from '../../../word/properties/CTableCellPr.ts';
import { CTableMargins } from '../../../word/properties/CTableMargins.ts';
import { CTableMeasurement } from '../../../word/properties/CTableMeasurement.ts';
import { CTablePr } from '../../../word/properties/CTablePr.ts';
import { CTableRowHeight } from '../../../word/properties/CTableRowHeight.ts';
import { CTable } from '../../../word/table/CTable.ts';
import { CTableCell } from '../../../word/table/CTableCell.ts';
import { CTableLook } from '../../../word/table/CTableLook.ts';
import { CTableRow } from '../../../word/table/CTableRow.ts';
import { border_None } from '../../base/codes/borders.ts';
import { historyitem_type_GraphicFrame } from '../../base/codes/objectTypes.ts';
import * as code from '../../base/codes/presentationBinary.ts';
import { TableCellChild } from '../../base/codes/slides.ts';
import {
  c_oKweShdClear,
  linerule_AtLeast,
  tbllayout_Fixed,
  tblwidth_Mm,
  textdirection_BTLR,
  textdirection_LRTB,
  textdirection_TBRL,
  vertalignjc_Bottom,
  vertalignjc_Center,
  vertalignjc_Top,
  vmerge_Continue,
  vmerge_Restart,
} from '../../base/codes/textFormatting.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '../../format/base/ppty.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import { CreateNoFillUniFill } from '../../format/fills/createFill.ts';
import { CLn } from '../../format/lines/CLn.ts';
import { CGraphicFrame } from '../objects/CGraphicFrame.ts';
import type { BinaryPPTYLoader } from './BinaryPPTYLoader.ts';
import type { CBinaryFileWriter } from './CBinaryFileWriter.ts';
import {
  arrayOf,
  byte,
  type ChildField,
  child,
  DrawingRecord,
  emu,
  flag,
  int32,
  kept,
  type RecordForm,
  readChildRecords,
  recordEnd,
  text,
  within,
} from './DrawingRecord.ts';
import { uniFill } from './fillRecords.ts';
import { ln } from './lineRecords.ts';
import { frameFields, registerFrameKind } from './objectRecords.ts';
import { readCellText, writeCellText } from './textRecords.ts';

// A merged cell has a record for every place of the grid that it covers: all but the first are marked as continuations.

const emuPerMM = 36_000;
const usualHeight = 5;
const sides = ['Left', 'Right', 'Top', 'Bottom'] as const;

/** A fill as the shading of a table or a cell. */
export function shadingOf(fill: CUniFill): CDocumentShd {
  const shading = new CDocumentShd();
  shading.Value = c_oKweShdClear;
  shading.Unifill = fill;
  return shading;
}

/** The line of an edge. One that draws nothing says so with a fill. */
export const tableBorder: RecordForm<CDocumentBorder> = {
  read(reader) {
    const border = new CDocumentBorder();
    ln.read(reader).fillDocumentBorder(border);
    return border;
  },
  write(writer, { Value, Unifill, Size }) {
    const line = new CLn();
    if (Value === border_None) line.Fill = CreateNoFillUniFill();
    else {
      line.Fill = Unifill;
      if (Size !== undefined) line.w = Math.trunc(Size * emuPerMM);
    }
    ln.write(writer, line);
  },
};

/** How text runs and where it stands, as the records of cells say it. */
const directions: readonly (readonly [stored: number, own: number])[] = [
  [code.nVertTThorz, textdirection_LRTB],
  [code.nVertTTvert, textdirection_TBRL],
  [code.nVertTTvert270, textdirection_BTLR],
  [code.nVertTTeaVert, textdirection_TBRL],
  [code.nVertTTmongolianVert, textdirection_TBRL],
];
const anchors: readonly (readonly [stored: number, own: number])[] = [
  [code.VERTICAL_ANCHOR_TYPE_TOP, vertalignjc_Top],
  [code.VERTICAL_ANCHOR_TYPE_CENTER, vertalignjc_Center],
  [code.VERTICAL_ANCHOR_TYPE_BOTTOM, vertalignjc_Bottom],
];
const ownOf = (pairs: typeof anchors, stored: number): number | undefined =>
  pairs.find(([value]) => value === stored)?.[1];
const storedOf = (pairs: typeof anchors, own: number | undefined): number | undefined =>
  pairs.find(([, value]) => value === own)?.[0];

/** The formatting of a cell as it is stored: its margins one by one, and its borders under their names. */
class StoredCellPr {
  Left?: number;
  Right?: number;
  Top?: number;
  Bottom?: number;
  vert?: number;
  anchor?: number;
  isCentered?: boolean;
  horzOverflow?: number;
  fill: CUniFill | null = null;
  readonly borders: Partial<Record<(typeof sides)[number], CDocumentBorder>> = {};
}

const edge = (side: (typeof sides)[number]): ChildField<StoredCellPr> => ({
  types: [TableCellChild[side]],
  read(reader, { borders }) {
    const border = within(0, tableBorder).read(reader);
    if (border) borders[side] = border;
  },
  write: (writer, { borders }) =>
    writer.WriteRecord2(TableCellChild[side], borders[side], (border) => within(0, tableBorder).write(writer, border)),
});
const storedCellPr = new DrawingRecord<StoredCellPr>(
  () => new StoredCellPr(),
  [
    emu(0, 'Left'),
    emu(1, 'Right'),
    emu(2, 'Top'),
    emu(3, 'Bottom'),
    byte(4, 'vert'),
    byte(5, 'anchor'),
    flag(6, 'isCentered'),
    byte(7, 'horzOverflow'),
  ],
  [...sides.map(edge), child(TableCellChild.Fill, 'fill', uniFill)],
);

function readCellPr(reader: BinaryPPTYLoader): CTableCellPr {
  const stored = storedCellPr.read(reader);
  const pr = new CTableCellPr();
  if (sides.some((side) => stored[side] !== undefined)) {
    const margins = new CTableMargins();
    for (const side of sides) {
      const width = stored[side];
      if (width !== undefined) margins[side] = new CTableMeasurement(tblwidth_Mm, width);
    }
    pr.TableCellMar = margins;
  }
  if (stored.vert !== undefined) pr.TextDirection = ownOf(directions, stored.vert);
  if (stored.anchor !== undefined) pr.VAlign = ownOf(anchors, stored.anchor);
  if (stored.fill?.fill) pr.Shd = shadingOf(stored.fill);
  Object.assign(pr.TableCellBorders, stored.borders);
  return pr;
}

function writeCellPr(writer: CBinaryFileWriter, pr: CTableCellPr): void {
  const stored = new StoredCellPr();
  for (const side of sides) {
    const width = pr.TableCellMar?.[side]?.W;
    if (width !== undefined) stored[side] = width;
    const border = pr.TableCellBorders[side];
    if (border) stored.borders[side] = border;
  }
  const vert = storedOf(directions, pr.TextDirection);
  const anchor = storedOf(anchors, pr.VAlign);
  if (vert !== undefined) stored.vert = vert;
  if (anchor !== undefined) stored.anchor = anchor;
  stored.fill = pr.Shd?.Unifill ?? null;
  storedCellPr.write(writer, stored);
}

// Cells and rows

/** A place of the grid in a row: a cell, or what it covers. */
export interface GridPlace {
  readonly Cell: CTableCell | null;
  row_span: number;
  readonly grid_span: number;
  readonly hMerge: boolean;
  readonly vMerge: boolean;
  readonly isEmpty: boolean;
}

/** The places of the grid that the cells of a table take, with the spans that files want. */
export function GenerateTableWriteGrid(table: CTable): { Rows: { Cells: GridPlace[] }[] } {
  const Rows = table.Content.map((row) => ({
    Cells: row.Content.flatMap((cell): GridPlace[] => {
      const span = Math.max(1, cell.Pr.GridSpan ?? 1);
      const vMerge = cell.Pr.VMerge === vmerge_Continue;
      const own = { Cell: cell, row_span: 1, grid_span: span, hMerge: false, vMerge, isEmpty: false };
      const covered = { Cell: null, row_span: 1, grid_span: 1, hMerge: true, vMerge, isEmpty: true };
      return [own, ...Array.from({ length: span - 1 }, () => ({ ...covered }))];
    }),
  }));
  for (let column = 0; column < table.TableGrid.length; column++) {
    let first: GridPlace | undefined;
    for (const { Cells } of Rows) {
      const place = Cells[column];
      if (!place) continue;
      if (place.vMerge && first) first.row_span++;
      else first = place;
    }
  }
  return { Rows };
}

class StoredCell {
  id?: string;
  rowSpan?: number;
  gridSpan?: number;
  hMerge?: boolean;
  vMerge?: boolean;

  constructor(public cell: CTableCell | null = null) {}
}
const cellForm = new DrawingRecord<StoredCell>(
  () => new StoredCell(),
  [kept('text', 0), int32(1, 'rowSpan'), int32(2, 'gridSpan'), flag(3, 'hMerge'), flag(4, 'vMerge')],
  [
    {
      types: [0],
      read(reader, { cell }) {
        const pr = readCellPr(reader);
        if (cell) cell.Pr = pr;
      },
      write: (writer, { cell }) => writer.WriteRecord2(0, cell?.Pr, (pr) => writeCellPr(writer, pr)),
    },
    {
      types: [1],
      read(reader, { cell }) {
        if (cell) readCellText(reader, cell.Content);
        else reader.stream.SkipRecord();
      },
      write(writer, { cell }) {
        writer.StartRecord(1);
        if (cell) writeCellText(writer, cell.Content);
        else emptyText.write(writer, {});
        writer.EndRecord();
      },
    },
  ],
);
/** The text of a covered place: an empty paragraph. */
const emptyText: RecordForm<object> = {
  read: () => null,
  write(writer) {
    const nothing = (): void => {
      writer.WriteUChar(g_nodeAttributeStart);
      writer.WriteUChar(g_nodeAttributeEnd);
    };
    writer.WriteRecord1(0, null, nothing);
    writer.WriteRecordArray(2, 0, [null], () => writer.WriteRecord1(1, null, nothing));
  },
};

/** Adds the next cell to a row. A place that belongs to the cell before it has none. */
function readCell(reader: BinaryPPTYLoader, row: CTableRow): void {
  const cell = new CTableCell(row);
  const { rowSpan = 1, gridSpan = 1, hMerge, vMerge } = cellForm.readInto(reader, new StoredCell(cell));
  if (hMerge && row.Content.length) return;
  if (gridSpan > 1) cell.Pr.GridSpan = gridSpan;
  if (rowSpan > 1) cell.Pr.VMerge = vmerge_Restart;
  else if (vMerge) cell.Pr.VMerge = vmerge_Continue;
  row.Add_Cell(row.Content.length, row, cell, false);
}

const rowHeight = new DrawingRecord<{ height?: number }>(() => ({}), [emu(0, 'height')]);

/** A row: its height, then the number of its cells and their records. */
function readRow(reader: BinaryPPTYLoader, table: CTable): void {
  const { stream } = reader;
  const row = new CTableRow(table);
  const end = recordEnd(stream);
  const stored = rowHeight.create();
  rowHeight.readAttributes(stream, end, stored);
  row.Pr.Height = new CTableRowHeight(stored.height ?? usualHeight, linerule_AtLeast);
  if (stream.cur < end) {
    stream.Skip2(5);
    for (let count = stream.GetULong(); count > 0 && stream.cur < end; count--) {
      stream.Skip2(1);
      readCell(reader, row);
    }
  }
  stream.Seek2(end);
  if (row.Content.length) table.Content.push(row);
}

/** A span ends where the grid does, which a file may tell behind the rows. */
function endSpans(table: CTable): void {
  for (const row of table.Content) {
    let columns = table.TableGrid.length;
    for (const { Pr } of row.Content) {
      const span = Math.min(Pr.GridSpan ?? 1, Math.max(1, columns));
      Pr.GridSpan = span > 1 ? span : undefined;
      columns -= span;
    }
  }
}

function writeRow(writer: CBinaryFileWriter, row: CTableRow, places: readonly GridPlace[]): void {
  const { Height } = row.Pr;
  rowHeight.write(writer, { height: Height && !Height.IsAuto() ? Height.Value : row.Height });
  writer.WriteRecordArray(0, 1, places, ({ Cell, row_span, grid_span, hMerge, vMerge }) => {
    const stored = new StoredCell(Cell);
    if (!vMerge && row_span > 1) stored.rowSpan = row_span;
    if (grid_span > 1) stored.gridSpan = grid_span;
    if (hMerge) stored.hMerge = true;
    if (vMerge) stored.vMerge = true;
    cellForm.write(writer, stored);
  });
}

// The table

class StoredTablePr {
  style?: string;
  rtl?: boolean;
  firstRow = false;
  firstCol = false;
  lastRow = false;
  lastCol = false;
  bandRow = false;
  bandCol = false;
  fill: CUniFill | null = null;
}
const tablePr = new DrawingRecord<StoredTablePr>(
  () => new StoredTablePr(),
  [
    text(0, 'style'),
    flag(1, 'rtl'),
    flag(2, 'firstRow'),
    flag(3, 'firstCol'),
    flag(4, 'lastRow'),
    flag(5, 'lastCol'),
    flag(6, 'bandRow'),
    flag(7, 'bandCol'),
  ],
  [child(0, 'fill', uniFill)],
);
const columnWidths = arrayOf(new DrawingRecord<{ width?: number }>(() => ({}), [emu(0, 'width')]));

const horizontalMargin = 2.54;
const verticalMargin = 1.27;

/** What slides have where a text document has other margins. */
function slideTablePr(fill: CUniFill | null): CTablePr {
  const pr = new CTablePr();
  const { TableCellMar: margins } = pr;
  for (const side of sides)
    margins[side] = new CTableMeasurement(
      tblwidth_Mm,
      side === 'Left' || side === 'Right' ? horizontalMargin : verticalMargin,
    );
  pr.TableLayout = tbllayout_Fixed;
  if (fill?.fill) pr.Shd = shadingOf(fill);
  return pr;
}

const tableBody: ChildField<CGraphicFrame> = {
  types: [code.GraphicFrameChild.Table],
  read(reader, frame) {
    const table = new CTable(null, frame.content, true, 0, 0, [], true);
    readChildRecords(reader, recordEnd(reader.stream), (type) => {
      if (type === 0) {
        const { style, fill, ...look } = tablePr.read(reader);
        table.Pr = slideTablePr(fill);
        table.TableStyle = (style && reader.map_table_styles[style]) || null;
        table.TableLook = new CTableLook(
          look.firstCol,
          look.firstRow,
          look.lastCol,
          look.lastRow,
          look.bandRow,
          look.bandCol,
        );
      } else if (type === 1) table.TableGrid = (columnWidths.read(reader) ?? []).map(({ width }) => width ?? 0);
      else if (type === 2) {
        const { stream } = reader;
        const end = recordEnd(stream);
        for (let count = stream.GetULong(); count > 0 && stream.cur < end; count--) {
          stream.Skip2(1);
          readRow(reader, table);
        }
        stream.Seek2(end);
      } else return false;
      return true;
    });
    if (!table.Content.length) return;
    endSpans(table);
    table.Internal_ReIndexing();
    frame.setGraphicObject(table);
  },
  write(writer, { graphicObject: table }) {
    if (!table) return;
    const { TableLook: look, TableStyle, Pr, TableGrid } = table;
    const stored = Object.assign(new StoredTablePr(), {
      firstRow: look.FirstRow,
      firstCol: look.FirstCol,
      lastRow: look.LastRow,
      lastCol: look.LastCol,
      bandRow: look.BandHor,
      bandCol: look.BandVer,
      fill: Pr.Shd?.Unifill?.fill ? Pr.Shd.Unifill : null,
    });
    const guid = TableStyle && writer.tableStylesGuides[TableStyle];
    if (guid) stored.style = guid;
    const { Rows } = GenerateTableWriteGrid(table);
    writer.StartRecord(code.GraphicFrameChild.Table);
    writer.WriteRecord1(0, stored, (value) => tablePr.write(writer, value));
    writer.WriteRecord1(1, TableGrid, (grid) =>
      columnWidths.write(
        writer,
        grid.map((width) => ({ width })),
      ),
    );
    writer.WriteRecordArray(2, 0, [...table.Content.entries()], ([index, row]) =>
      writeRow(writer, row, Rows[index]!.Cells),
    );
    writer.EndRecord();
  },
};

registerFrameKind<CGraphicFrame>({
  child: code.GraphicFrameChild.Table,
  objectType: historyitem_type_GraphicFrame,
  form: new DrawingRecord<CGraphicFrame>(
    () => new CGraphicFrame(),
    [],
    [...frameFields<CGraphicFrame>((frame, properties) => frame.setNvSpPr(properties)), tableBody],
  ),
});
