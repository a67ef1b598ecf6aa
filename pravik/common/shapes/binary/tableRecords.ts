import { CTable } from '../../../word/table/CTable.ts';
import { CTableRow } from '../../../word/table/CTableRow.ts';
import { CTableCell } from '../../../word/table/cell/CTableCell.ts';
import { borderKinds } from '../../base/codes/binary/documentProperties.ts';
import * as code from '../../base/codes/binary/presentationBinary.ts';
import { border_None } from '../../base/codes/borders.ts';
import type { DashName } from '../../base/codes/drawing.ts';
import { historyitem_type_GraphicFrame } from '../../base/codes/objectTypes.ts';
import { TableCellChild } from '../../base/codes/slides.ts';
import {
  c_oKweShdClear,
  linerule_AtLeast,
  tblwidth_Mm,
  textdirection_BTLR,
  textdirection_LRTB,
  textdirection_TBLRV,
  textdirection_TBRL,
  textdirection_TBRLV,
  vertalignjc_Bottom,
  vertalignjc_Center,
  vertalignjc_Top,
  vmerge_Continue,
  vmerge_Restart,
} from '../../base/codes/textFormatting.ts';
import { makeObject } from '../../base/ids/objectClasses.ts';
import { FileStream } from '../../base/memory/FT_Stream2.ts';
import { type Keeping, type KeptItems, keepItem, keptOf, keptText } from '../../base/records/keptItems.ts';
import { emuPerMM } from '../../base/units.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '../../format/base/ppty.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import { CreateNoFillUniFill } from '../../format/fills/createFill.ts';
import { CLn } from '../../format/lines/CLn.ts';
import { CDocumentBorder } from '../../formatting/CDocumentBorder.ts';
import { CDocumentShd } from '../../formatting/CDocumentShd.ts';
import { type CTableCellBorders, CTableCellPr } from '../../formatting/table/CTableCellPr.ts';
import { CTableLook } from '../../formatting/table/CTableLook.ts';
import { CTableMargins } from '../../formatting/table/CTableMargins.ts';
import { CTableMeasurement } from '../../formatting/table/CTableMeasurement.ts';
import { CTableRowHeight } from '../../formatting/table/CTableRowHeight.ts';
import { CGraphicFrame } from '../objects/CGraphicFrame.ts';
import type { BinaryPPTYLoader } from './BinaryPPTYLoader.ts';
import type { CBinaryFileWriter } from './CBinaryFileWriter.ts';
import {
  type AttributeField,
  arrayOf,
  type ChildField,
  child,
  DrawingRecord,
  emu,
  fewer,
  flag,
  int32,
  kept,
  keptChild,
  type RecordForm,
  readChildRecords,
  recordEnd,
  text,
  within,
} from './DrawingRecord.ts';
import { uniFill } from './fillRecords.ts';
import { keptDash, withDash } from './lineRecords.ts';
import { frameFields, registerFrameKind } from './objectRecords.ts';
import { readCellText, writeCellText } from './textRecords.ts';

// A merged cell has a record for every place of the grid that it covers: all but the first are marked as continuations.

const usualHeight = 5;
const sides = ['Left', 'Right', 'Top', 'Bottom'] as const;

/** The name that files have for a usual style which somebody has chosen since: its id begins with that. */
export const guidOfStyle = (id: string | null | undefined): string | undefined => /^\{[^}]*\}/.exec(id ?? '')?.[0];

/** A fill as the shading of a table or a cell. */
export function shadingOf(fill: CUniFill): CDocumentShd {
  const shading = new CDocumentShd();
  shading.Value = c_oKweShdClear;
  shading.Unifill = fill;
  return shading;
}

/** The width of a line that is not drawn says nothing to anybody, but files have it. */
const widthIndex = 3;
const width = int32<CLn>(widthIndex, 'w');
const unseenWidth = kept<CLn>('int32', widthIndex);
const borderWidth: AttributeField<CLn> = {
  index: widthIndex,
  read(stream, into) {
    const start = stream.cur;
    unseenWidth.read(stream, into);
    stream.Seek2(start);
    width.read(stream, into);
  },
  write: (writer, from) => (from.w === undefined ? unseenWidth : width).write(writer, from),
};
/** What a border says of a line, as the record of a line. Its dashes, joints and ends stay with the border. */
const borderLine = new DrawingRecord<CLn>(
  () => new CLn(),
  [kept('byte', 0), kept('byte', 1), kept('byte', 2), borderWidth],
  [child(0, 'Fill', uniFill)],
);

/** The patterns of lines as kinds of borders: the model has fewer of them. The first one stands for the kind. */
const dashedKinds: readonly (readonly [kind: (typeof borderKinds)[number], ...patterns: DashName[]])[] = [
  ['dashed', 'dash', 'lgDash'],
  ['dotted', 'sysDot', 'dot'],
  ['dashSmallGap', 'sysDash'],
  ['dotDash', 'dashDot', 'lgDashDot', 'sysDashDot'],
  ['dotDotDash', 'lgDashDotDot', 'sysDashDotDot'],
];
const kindOfDash = (dash: DashName | undefined): number | undefined => {
  const found = dash && dashedKinds.find(([, ...patterns]) => patterns.includes(dash));
  return found && borderKinds.indexOf(found[0]);
};

/** The line of an edge. One that draws nothing says so with a fill. */
export const tableBorder: RecordForm<CDocumentBorder> = {
  read(reader) {
    const border = new CDocumentBorder();
    const line = borderLine.read(reader);
    line.fillDocumentBorder(border);
    border.kept = line.kept;
    border.Kind = kindOfDash(keptDash(border));
    return border;
  },
  write(writer, border) {
    const { Value, Unifill, Size, Kind, kept: rest } = border;
    const line = new CLn();
    const dashed = dashedKinds.find(([name]) => Kind === borderKinds.indexOf(name));
    const isSame = kindOfDash(keptDash(border)) === (dashed && Kind);
    line.kept = isSame ? rest : withDash(rest, dashed?.[1]);
    if (Value === border_None) line.Fill = CreateNoFillUniFill();
    else {
      line.Fill = Unifill;
      if (Size !== undefined) line.w = Math.round(Size * emuPerMM);
    }
    borderLine.write(writer, line);
  },
};

/** How text runs and where it stands, as the records of cells say it. */
const directions: readonly (readonly [stored: number, own: number])[] = [
  [code.nVertTThorz, textdirection_LRTB],
  [code.nVertTTvert, textdirection_TBRL],
  [code.nVertTTvert270, textdirection_BTLR],
  [code.nVertTTeaVert, textdirection_TBRLV],
  [code.nVertTTmongolianVert, textdirection_TBLRV],
];
const anchors: readonly (readonly [stored: number, own: number])[] = [
  [code.VERTICAL_ANCHOR_TYPE_TOP, vertalignjc_Top],
  [code.VERTICAL_ANCHOR_TYPE_CENTER, vertalignjc_Center],
  [code.VERTICAL_ANCHOR_TYPE_BOTTOM, vertalignjc_Bottom],
];
const valueIn = (pairs: typeof anchors, from: 0 | 1, to: 0 | 1, value: number | undefined): number | undefined =>
  pairs.find((pair) => pair[from] === value)?.[to];
/** Of the ways for a text to run or to stand, the model has fewer. */
const placed = (index: number, name: 'TextDirection' | 'VAlign', pairs: typeof anchors): AttributeField<CTableCellPr> =>
  fewer(
    'byte',
    index,
    () => new CTableCellPr(),
    (into, value) => {
      into[name] = valueIn(pairs, 0, 1, value);
    },
    (from) => valueIn(pairs, 1, 0, from[name]),
  );

const margin = (index: number, side: (typeof sides)[number]): AttributeField<CTableCellPr> => ({
  index,
  read(stream, into) {
    into.TableCellMar ??= new CTableMargins();
    into.TableCellMar[side] = new CTableMeasurement(tblwidth_Mm, stream.GetLong() / emuPerMM);
  },
  write: (writer, { TableCellMar }) => writer._WriteInt4(index, TableCellMar?.[side]?.W, emuPerMM),
});

const cellBorder = within(0, tableBorder);
const edge = (side: keyof CTableCellBorders & keyof typeof TableCellChild): ChildField<CTableCellPr> => ({
  types: [TableCellChild[side]],
  read(reader, { TableCellBorders }) {
    const border = cellBorder.read(reader);
    if (border) TableCellBorders[side] = border;
  },
  write: (writer, { TableCellBorders }) =>
    writer.WriteRecord2(TableCellChild[side], TableCellBorders[side], (border) => cellBorder.write(writer, border)),
});

/** Both the record of a cell and that of its formatting keep what they do not know with the latter. */
const withinCell = 1;

/** The formatting of a cell. */
const cellPr = new DrawingRecord<CTableCellPr>(
  () => new CTableCellPr(),
  [
    margin(0, 'Left'),
    margin(1, 'Right'),
    margin(2, 'Top'),
    margin(3, 'Bottom'),
    placed(4, 'TextDirection', directions),
    placed(5, 'VAlign', anchors),
    kept('flag', 6),
    kept('byte', 7),
  ],
  [
    ...sides.map(edge),
    edge('FallingDiagonal'),
    edge('RisingDiagonal'),
    {
      types: [TableCellChild.Fill],
      read(reader, into) {
        const fill = uniFill.read(reader);
        if (fill?.fill) into.Shd = shadingOf(fill);
      },
      write: (writer, { Shd }) =>
        writer.WriteRecord2(TableCellChild.Fill, Shd?.Unifill, (fill) => uniFill.write(writer, fill)),
    },
  ],
  withinCell,
);

// Cells and rows

/** A place of the grid in a row: a cell, or what it covers. */
export interface GridPlace {
  readonly Cell: CTableCell | null;
  row_span: number;
  readonly grid_span: number;
  readonly hMerge: boolean;
  readonly vMerge: boolean;
  readonly isEmpty: boolean;
  /** The record of a covered place as it came: files can say what its edges look like. */
  readonly record?: Uint8Array | undefined;
}

/** A cell keeps the records of the places that it covers beside itself, by their numbers. */
const mostCovered = 100;
const coveredItem = (place: number): number => keptChild(0) + ((withinCell + place) << 8);
const coveredRecord = ({ Pr }: CTableCell, place: number): Uint8Array | undefined =>
  keptOf(Pr).find(({ item }) => item === coveredItem(place))?.bytes;

/** The places of the grid that the cells of a table take, with the spans that files want. */
export function GenerateTableWriteGrid(table: CTable): { Rows: { Cells: GridPlace[] }[] } {
  const Rows = table.Content.map((row) => ({
    Cells: row.Content.flatMap((cell): GridPlace[] => {
      const span = Math.max(1, cell.Pr.GridSpan ?? 1);
      const vMerge = cell.Pr.VMerge === vmerge_Continue;
      const own = { Cell: cell, row_span: 1, grid_span: span, hMerge: false, vMerge, isEmpty: false };
      const covered = { Cell: null, row_span: 1, grid_span: 1, hMerge: true, vMerge, isEmpty: true };
      const rest = Array.from({ length: span - 1 }, (_, at) => ({ ...covered, record: coveredRecord(cell, at + 1) }));
      return [own, ...rest];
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

/** What a file says of the box of a cell's text, which the cell itself decides. */
const boxItem = keptChild(1);

class StoredCell implements Keeping {
  rowSpan?: number;
  gridSpan?: number;
  hMerge?: boolean;
  vMerge?: boolean;
  kept: KeptItems | undefined;

  constructor(public cell: CTableCell | null = null) {
    this.kept = cell?.Pr.kept;
  }
}
const cellForm = new DrawingRecord<StoredCell>(
  () => new StoredCell(),
  [kept('text', 0), int32(1, 'rowSpan'), int32(2, 'gridSpan'), flag(3, 'hMerge'), flag(4, 'vMerge')],
  [
    {
      types: [0],
      read(reader, { cell }) {
        const pr = cellPr.read(reader);
        if (cell) cell.Pr = pr;
      },
      write: (writer, { cell }) => writer.WriteRecord2(0, cell?.Pr, (pr) => cellPr.write(writer, pr)),
    },
    {
      types: [1],
      read(reader, into) {
        const { cell } = into;
        if (!cell) {
          reader.stream.SkipRecord();
          return;
        }
        const box = readCellText(reader, cell.Content, cell);
        if (box) keepItem(into, boxItem, box);
      },
      write(writer, { cell, kept: rest }) {
        writer.StartRecord(1);
        if (cell) writeCellText(writer, cell.Content, cell, rest?.find(({ item }) => item === boxItem)?.bytes);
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
  const { stream } = reader;
  const body = stream.cur + 4;
  const cell = new CTableCell(row);
  const stored = cellForm.readInto(reader, new StoredCell(cell));
  const { rowSpan = 1, gridSpan = 1, hMerge, vMerge } = stored;
  const before = row.Content.at(-1);
  if (hMerge && before) {
    let place = 1;
    while (coveredRecord(before, place)) place++;
    if (place < mostCovered) keepItem(before.Pr, coveredItem(place), stream.data.slice(body, stream.cur));
    return;
  }
  for (const { item, bytes } of keptOf(stored)) keepItem(cell.Pr, item, bytes);
  if (gridSpan > 1) cell.Pr.GridSpan = gridSpan;
  if (rowSpan > 1) cell.Pr.VMerge = vmerge_Restart;
  else if (vMerge) cell.Pr.VMerge = vmerge_Continue;
  row.Add_Cell(row.Content.length, row, cell, false);
}

/** A row as it is stored: its height, then the number of its cells and their records. */
interface StoredRow extends Keeping {
  height?: number | undefined;
  readonly row: CTableRow;
  readonly places: readonly GridPlace[];
}
const rowForm = new DrawingRecord<StoredRow>(
  () => {
    throw new Error('a row is made by its table');
  },
  [emu(0, 'height')],
  [
    {
      types: [0],
      read(reader, { row }) {
        const { stream } = reader;
        const end = recordEnd(stream);
        for (let count = stream.GetULong(); count > 0 && stream.cur < end; count--) {
          stream.Skip2(1);
          readCell(reader, row);
        }
        stream.Seek2(end);
      },
      write: (writer, { places }) => writer.WriteRecordArray(0, 1, places, (place) => writeCell(writer, place)),
    },
  ],
);

function readRow(reader: BinaryPPTYLoader, table: CTable): void {
  const row = new CTableRow(table);
  const { height = usualHeight, kept: rest } = rowForm.readInto(reader, { row, places: [] });
  row.Pr.Height = new CTableRowHeight(height, linerule_AtLeast);
  row.Pr.kept = rest;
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

function writeCell(writer: CBinaryFileWriter, place: GridPlace): void {
  const { Cell, row_span, grid_span, hMerge, vMerge, record } = place;
  const before = new StoredCell();
  if (record) cellForm.readAttributes(new FileStream(record), record.length, before);
  if (record && before.hMerge && (before.vMerge ?? false) === vMerge) {
    writer.WriteBuffer(record);
    return;
  }
  const stored = new StoredCell(Cell);
  if (!vMerge && row_span > 1) stored.rowSpan = row_span;
  if (grid_span > 1) stored.gridSpan = grid_span;
  if (hMerge) stored.hMerge = true;
  if (vMerge) stored.vMerge = true;
  cellForm.write(writer, stored);
}

const isAutomatic = ({ Pr: { Height } }: CTableRow): boolean => !Height || Height.IsAuto();
/** A row that has no height of its own is as high as it was last. */
export const GetTableRowHeight = (row: CTableRow): number => (isAutomatic(row) ? row.Height : row.Pr.Height!.Value);

function writeRow(writer: CBinaryFileWriter, row: CTableRow, places: readonly GridPlace[]): void {
  rowForm.write(writer, { height: GetTableRowHeight(row), row, places, kept: row.Pr.kept });
}

// The table

class StoredTablePr implements Keeping {
  style?: string;
  rtl?: boolean;
  kept: KeptItems | undefined;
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
/** A column of the grid. What a file says of it besides stays with the table, under the column's number. */
interface StoredColumn extends Keeping {
  width?: number;
}
const columnWidths = arrayOf(new DrawingRecord<StoredColumn>(() => ({}), [emu(0, 'width')]));
const columnItem = keptChild(keptText);
const mostKeptColumns = 200;
const numberedColumn = (index: number): number => columnItem + ((index + 1) << 8);

/** The name of a style of which the file says no more. */
const unknownStyle = numberedColumn(mostKeptColumns);

const tableBody: ChildField<CGraphicFrame> = {
  types: [code.GraphicFrameChild.Table],
  read(reader, frame) {
    const table = new CTable(null, frame.content, true, 0, 0, [], true);
    readChildRecords(reader, recordEnd(reader.stream), (type) => {
      if (type === 0) {
        const { style, fill, rtl, kept: rest, ...look } = tablePr.read(reader);
        if (fill?.fill) table.Pr.Shd = shadingOf(fill);
        table.Pr.BidiVisual = rtl;
        table.Pr.kept = rest;
        table.TableStyle = (style && reader.findTableStyle(style)) || null;
        if (style && !table.TableStyle) keepItem(table.Pr, unknownStyle, new TextEncoder().encode(style));
        table.TableLook = new CTableLook(
          look.firstCol,
          look.firstRow,
          look.lastCol,
          look.lastRow,
          look.bandRow,
          look.bandCol,
        );
      } else if (type === 1) {
        const columns = columnWidths.read(reader) ?? [];
        table.TableGrid = columns.map(({ width }) => width ?? 0);
        for (const [index, column] of columns.slice(0, mostKeptColumns).entries())
          for (const { item, bytes } of keptOf(column))
            if (item === columnItem) keepItem(table.Pr, numberedColumn(index), bytes);
      } else if (type === 2) {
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
  write(writer, frame) {
    const { graphicObject: table } = frame;
    if (!table) return;
    // Nobody may have seen it as it is now.
    if (table.Content.some(isAutomatic)) frame.recalculate();
    const { TableLook: look, TableStyle, Pr, TableGrid } = table;
    const stored = Object.assign(new StoredTablePr(), {
      firstRow: look.FirstRow,
      firstCol: look.FirstCol,
      lastRow: look.LastRow,
      lastCol: look.LastCol,
      bandRow: look.BandHor,
      bandCol: look.BandVer,
      fill: Pr.Shd?.Unifill?.fill ? Pr.Shd.Unifill : null,
      rtl: Pr.BidiVisual,
      kept: Pr.kept,
    });
    const keptBytes = (wanted: number): Uint8Array | undefined => keptOf(Pr).find(({ item }) => item === wanted)?.bytes;
    const unknown = TableStyle ? undefined : keptBytes(unknownStyle);
    const guid = TableStyle
      ? (writer.tableStylesGuides[TableStyle] ?? guidOfStyle(TableStyle))
      : unknown && new TextDecoder().decode(unknown);
    if (guid) stored.style = guid;
    const { Rows } = GenerateTableWriteGrid(table);
    writer.StartRecord(code.GraphicFrameChild.Table);
    writer.WriteRecord1(0, stored, (value) => tablePr.write(writer, value));
    writer.WriteRecord1(1, TableGrid, (grid) =>
      columnWidths.write(
        writer,
        grid.map((width, index) => {
          const bytes = keptBytes(numberedColumn(index));
          return { width, kept: bytes && [{ item: columnItem, bytes }] };
        }),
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
    () => makeObject(historyitem_type_GraphicFrame, CGraphicFrame),
    [],
    [...frameFields<CGraphicFrame>((frame, properties) => frame.setNvSpPr(properties)), tableBody],
  ),
});
