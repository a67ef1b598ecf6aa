/*
 * Defines the edits of a table that the history can hold: rows, the place and distances of a
 * floating table, formatting, style and grid. A typical change joins a history code, a way to
 * write and read its value, and a setter that puts the value into the table. The setter then
 * renews what was derived from the old value: the compiled formatting, and the grid where column
 * widths may depend on it. Row changes and the tracked formatting change are written out as
 * classes and registered by hand, because they do more than store one value.
 */
import * as items from '../../common/base/codes/historyItems.ts';
import { bool, double, long, nested, text } from '../../common/base/records/kinds.ts';
import { documentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { documentShd } from '../../common/formatting/CDocumentShd.ts';
import { type TrackedFormatting, TrackedFormattingChange } from '../../common/formatting/TrackedFormattingChange.ts';
import { CTableLook } from '../../common/formatting/table/CTableLook.ts';
import type { CTableMargins } from '../../common/formatting/table/CTableMargins.ts';
import { tableMeasurement } from '../../common/formatting/table/CTableMeasurement.ts';
import { CTablePr } from '../../common/formatting/table/CTablePr.ts';
import { type ChangeColor, registerChange } from '../../common/history/changes/CChangesBase.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import { CChangesContentBase } from '../../common/history/changes/CChangesContentBase.ts';
import type { CTable } from './CTable.ts';
import type { CTableRow } from './CTableRow.ts';
import { type Body, bodyChange, partedChange } from './partedChange.ts';
import { CTableRowsInfo, type TablePosition } from './tableRecords.ts';

/** Rows that were added to a table, or removed from it. */
abstract class TableRowsChange extends CChangesContentBase<CTable, CTableRow> {
  /**
   * True only while Load runs; private_OnChange reads it to leave the layout records alone.
   */
  private isLoading = false;

  /**
   * Hands out the table's own Content array, not a copy, so rows spliced into it are added to or
   * taken from the table itself.
   */
  protected private_GetChangedArray(): CTableRow[] {
    return this.Class.Content;
  }

  /** The next layout sets up its records for the rows of co-authors. */
  override Load(color?: ChangeColor): void {
    this.isLoading = true;
    super.Load(color);
    this.isLoading = false;
  }

  /**
   * Brings the table in line with one row that came or went at a position: first the row's owner,
   * then the layout records, then everything derived from the rows.
   */
  protected override private_OnChange(row: CTableRow, position: number, isAdded: boolean): void {
    const table = this.Class;
    if (isAdded) row.Table = table;
    // A row that went on into another table has its place there.
    else if (row.Table === table) row.SetIndex(-1);
    if (!this.isLoading) {
      // Both arrays run parallel to the rows, so they get or lose an entry at the same position.
      // Adding a row at 2 puts blank records there and moves the old entry 2 to 3; removing it
      // takes out exactly one entry.
      table.TableRowsBottom.splice(position, isAdded ? 0 : 1, ...(isAdded ? [{}] : []));
      table.RowsInfo.splice(position, isAdded ? 0 : 1, ...(isAdded ? [new CTableRowsInfo()] : []));
    }
    // Rows behind the position have moved by one and the current cell may have stood in a removed
    // row, so indexes, compiled formatting, current cell and grid are all renewed, while loading
    // too.
    table.Internal_ReIndexing();
    table.Recalc_CompiledPr2();
    table.private_CheckCurCell();
    table.private_UpdateTableGrid();
  }
}

/**
 * Differs from the removal below only in the last argument, which tells the base class that the
 * rows are added.
 */
export class CChangesTableAddRow extends TableRowsChange {
  constructor(table: CTable, position?: number, rows?: CTableRow[]) {
    super(table, position, rows, true);
  }
}
export class CChangesTableRemoveRow extends TableRowsChange {
  constructor(table: CTable, position?: number, rows?: CTableRow[]) {
    super(table, position, rows, false);
  }
}
// Ties each code to its class, so a stored change can be made again from its code.
registerChange(items.historyitem_Table_AddRow, CChangesTableAddRow);
registerChange(items.historyitem_Table_RemoveRow, CChangesTableRemoveRow);

// The place of a floating table

const position: Body<TablePosition> = {
  // Align goes before Value because it decides how Value is stored: as a whole number when true,
  // as a double when false. A Value of 12.5 with Align false keeps its fraction.
  write(writer, { RelativeFrom, Align, Value }) {
    writer.WriteLong(RelativeFrom);
    writer.WriteBool(Align);
    if (Align) writer.WriteLong(Value);
    else writer.WriteDouble(Value);
  },
  // Must follow the order of write exactly; Align has to be known before the kind of Value can be
  // chosen.
  read(reader) {
    const RelativeFrom = reader.GetLong();
    const Align = reader.GetBool();
    return { RelativeFrom, Align, Value: Align ? reader.GetLong() : reader.GetDouble() };
  },
};

export const CChangesTablePositionH = bodyChange(
  items.historyitem_Table_PositionH,
  position,
  (table: CTable, value) => {
    // The table gets a copy, so a later edit of its position does not reach the value that the
    // change holds.
    table.PositionH = { ...value };
  },
);
export const CChangesTablePositionV = bodyChange(
  items.historyitem_Table_PositionV,
  position,
  (table: CTable, value) => {
    table.PositionV = { ...value };
  },
);

export type TableDistance = Record<'Left' | 'Top' | 'Right' | 'Bottom', number>;

export const CChangesTableDistance = bodyChange<CTable, TableDistance>(
  items.historyitem_Table_Distance,
  {
    // The array fixes the order of the four numbers, whatever order the fields of the value have.
    write(writer, { Left, Top, Right, Bottom }) {
      for (const side of [Left, Top, Right, Bottom]) writer.WriteDouble(side);
    },
    // Fields of an object literal are evaluated as they are written, so their order here is the
    // reading order. Swapping two of them would swap those distances.
    read: (reader) => ({
      Left: reader.GetDouble(),
      Top: reader.GetDouble(),
      Right: reader.GetDouble(),
      Bottom: reader.GetDouble(),
    }),
  },
  (table, { Left, Top, Right, Bottom }) => {
    // The table keeps the same four numbers under shorter keys.
    table.Distance = { L: Left, T: Top, R: Right, B: Bottom };
  },
);

export const CChangesTableInline = propertyChange(items.historyitem_Table_Inline, bool, (table: CTable, isInline) => {
  // Only an explicit false makes the table floating; a missing value counts as inline.
  table.Inline = isInline !== false;
});

// Formatting

type Side = 'Left' | 'Right' | 'Top' | 'Bottom' | 'InsideH' | 'InsideV';

/**
 * Builds the change for one side, so that the six borders differ only in their code and in the key
 * they set.
 */
const borderChange = (type: number, side: Side) =>
  propertyChange(type, documentBorder, (table: CTable, border) => {
    // A null border is stored as undefined, so a side without a border of its own has a single
    // form.
    table.Pr.TableBorders[side] = border ?? undefined;
    table.Recalc_CompiledPr();
  });

export const CChangesTableTableBorderLeft = borderChange(items.historyitem_Table_TableBorder_Left, 'Left');
export const CChangesTableTableBorderRight = borderChange(items.historyitem_Table_TableBorder_Right, 'Right');
export const CChangesTableTableBorderTop = borderChange(items.historyitem_Table_TableBorder_Top, 'Top');
export const CChangesTableTableBorderBottom = borderChange(items.historyitem_Table_TableBorder_Bottom, 'Bottom');
export const CChangesTableTableBorderInsideH = borderChange(items.historyitem_Table_TableBorder_InsideH, 'InsideH');
export const CChangesTableTableBorderInsideV = borderChange(items.historyitem_Table_TableBorder_InsideV, 'InsideV');

/**
 * Lets a caller pick the change by the name of the side; the keys match those of TableBorders.
 */
export const tableBorderChanges = {
  Left: CChangesTableTableBorderLeft,
  Right: CChangesTableTableBorderRight,
  Top: CChangesTableTableBorderTop,
  Bottom: CChangesTableTableBorderBottom,
  InsideH: CChangesTableTableBorderInsideH,
  InsideV: CChangesTableTableBorderInsideV,
} as const;

export const CChangesTableTableShd = propertyChange(
  items.historyitem_Table_TableShd,
  documentShd,
  (table: CTable, shd) => {
    table.Pr.Shd = shd ?? undefined;
    table.Recalc_CompiledPr();
  },
);

export const CChangesTableTableW = propertyChange(
  items.historyitem_Table_TableW,
  tableMeasurement,
  (table: CTable, width) => {
    // calculateColumns reads TableW from the compiled formatting, so a new width outdates both
    // that and the grid.
    table.Pr.TableW = width ?? undefined;
    table.Recalc_CompiledPr();
    table.private_UpdateTableGrid();
  },
);

export type Margins = Pick<CTableMargins, 'Left' | 'Top' | 'Right' | 'Bottom'>;

/**
 * All four margins travel as one change, so they are set and taken back together.
 */
export const CChangesTableTableCellMar = partedChange<CTable, Margins>(
  items.historyitem_Table_TableCellMar,
  { Left: tableMeasurement, Top: tableMeasurement, Right: tableMeasurement, Bottom: tableMeasurement },
  (table, { Left, Top, Right, Bottom }) => {
    // Writes into the existing object and sets all four sides: one that is undefined replaces the
    // old margin instead of leaving it.
    Object.assign(table.Pr.TableCellMar, { Left, Top, Right, Bottom });
    table.Recalc_CompiledPr();
    table.private_UpdateTableGrid();
  },
);

export const CChangesTableTableAlign = propertyChange(
  items.historyitem_Table_TableAlign,
  long,
  (table: CTable, align) => {
    // Only null and undefined count as missing here; an alignment of 0 is kept.
    table.Pr.Jc = align ?? undefined;
    table.Recalc_CompiledPr();
  },
);

export const CChangesTableTableInd = propertyChange(
  items.historyitem_Table_TableInd,
  double,
  (table: CTable, indent) => {
    table.Pr.TableInd = indent ?? undefined;
    table.Recalc_CompiledPr();
  },
);

export const CChangesTableTableLayout = propertyChange(
  items.historyitem_Table_TableLayout,
  long,
  (table: CTable, layout) => {
    // hasFixedColumns compares this value, and with it the whole way of finding column widths may
    // change, so the grid is renewed.
    table.Pr.TableLayout = layout ?? undefined;
    table.Recalc_CompiledPr();
    table.private_UpdateTableGrid();
  },
);

export const CChangesTableTableCellSpacing = propertyChange(
  items.historyitem_Table_TableCellSpacing,
  double,
  (table: CTable, spacing) => {
    // Stored as it comes, without turning null into undefined: sideRoom and placeCells treat a
    // null spacing differently from a spacing of 0.
    table.Pr.TableCellSpacing = spacing;
    table.Recalc_CompiledPr2();
    table.private_UpdateTableGrid();
  },
);

/**
 * Text that is not drawn in the table moves nothing, hence noLayout; the same holds for the
 * description.
 */
export const CChangesTableTableCaption = propertyChange(
  items.historyitem_Table_TableCaption,
  text,
  (table: CTable, caption) => {
    table.Pr.TableCaption = caption ?? undefined;
    table.Recalc_CompiledPr();
  },
  { noLayout: true },
);

export const CChangesTableTableDescription = propertyChange(
  items.historyitem_Table_TableDescription,
  text,
  (table: CTable, description) => {
    table.Pr.TableDescription = description ?? undefined;
    table.Recalc_CompiledPr();
  },
  { noLayout: true },
);

export const CChangesTableTableStyleRowBandSize = propertyChange(
  items.historyitem_Table_TableStyleRowBandSize,
  long,
  (table: CTable, size) => {
    table.Pr.TableStyleRowBandSize = size ?? undefined;
    table.Recalc_CompiledPr2();
  },
);

export const CChangesTableTableStyleColBandSize = propertyChange(
  items.historyitem_Table_TableStyleColBandSize,
  long,
  (table: CTable, size) => {
    table.Pr.TableStyleColBandSize = size ?? undefined;
    table.Recalc_CompiledPr2();
  },
);

export const CChangesTablePr = propertyChange(
  items.historyitem_Table_Pr,
  nested<CTablePr>(() => CTablePr),
  (table: CTable, pr) => {
    // Pr must always be an object, since the other setters write straight into it; a missing value
    // becomes empty formatting.
    table.Pr = pr ?? new CTablePr();
    table.Recalc_CompiledPr2();
    table.private_UpdateTableGrid();
  },
);

export const CChangesTableTableStyle = propertyChange(
  items.historyitem_Table_TableStyle,
  text,
  (table: CTable, style) => {
    // The style lies on the table itself, not in Pr, and null stands for none.
    table.TableStyle = style ?? null;
    table.Recalc_CompiledPr2();
    table.private_UpdateTableGrid();
  },
);

export const CChangesTableTableLook = propertyChange(
  items.historyitem_Table_TableLook,
  nested<CTableLook>(() => CTableLook),
  (table: CTable, look) => {
    table.TableLook = look ?? new CTableLook();
    table.Recalc_CompiledPr2();
  },
);

// The grid

const widths: Body<number[] | undefined> = {
  // The count comes first, then the widths: [20, 30.5] is written as 2, 20, 30.5. An undefined
  // list is written as a count of 0.
  write(writer, list = []) {
    writer.WriteLong(list.length);
    for (const width of list) writer.WriteDouble(width);
  },
  read(reader) {
    // The count comes from the data, so it is capped by reader.size before an array of that length
    // is made. A count of 0 or less gives undefined, so an empty list is read back as undefined.
    const count = Math.min(reader.GetLong(), reader.size);
    return count > 0 ? Array.from({ length: count }, () => reader.GetDouble()) : undefined;
  },
};

export const CChangesTableTableGrid = bodyChange(items.historyitem_Table_TableGrid, widths, (table: CTable, grid) => {
  // Copied, so that the table and the change do not share an array; undefined becomes an empty
  // grid.
  table.TableGrid = [...(grid ?? [])];
  table.private_UpdateTableGrid();
});

export const CChangesTableTableGridChange = bodyChange(
  items.historyitem_Table_TableGridChange,
  widths,
  (table: CTable, grid) => {
    // Unlike TableGrid, this stays undefined when there is no value, which keeps "no earlier grid"
    // apart from an empty one.
    table.TableGridChange = grid && [...grid];
  },
);

/** Starts or drops the tracked change of a table's formatting. */
export class CChangesTablePrChange extends TrackedFormattingChange<CTable, CTablePr> {
  protected create(): CTablePr {
    return new CTablePr();
  }

  /**
   * The formatting before the change and its review data are set in one call, and the table's
   * tracked revisions are updated after it, so that they see the new state.
   */
  protected set({ PrChange, ReviewInfo }: TrackedFormatting<CTablePr>): void {
    this.Class.Pr.SetPrChange(PrChange, ReviewInfo);
    this.Class.updateTrackRevisions();
  }
}
registerChange(items.historyitem_Table_PrChange, CChangesTablePrChange);
