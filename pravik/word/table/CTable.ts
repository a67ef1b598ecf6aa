import { historyitem_type_Table } from '../../common/base/codes/objectTypes.ts';
import { c_oKweHAnchor, c_oKweVAnchor, reviewtype_Common } from '../../common/base/codes/textFormatting.ts';
import { editor, g_oTableId, History } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { addMethods, type MethodsBeyond } from '../../common/base/methods.ts';
import { CTableLook } from '../../common/formatting/table/CTableLook.ts';
import { CTablePr } from '../../common/formatting/table/CTablePr.ts';
import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import { CTableMarkup } from '../../common/graphics/CTableMarkup.ts';
import type { CTableOutline } from '../../common/graphics/CTableOutline.ts';
import { takeOwnControls } from '../controls/ControlAround.ts';
import { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { BlockContainer, ContentFrame, LogicDocument } from '../document/documentServices.ts';
import { type_Table } from '../document/elementTypes.ts';
import type { CopyOptions } from '../run/copyOptions.ts';
import type { CompiledStyle } from '../styles/compileStyle.ts';
import { CTableRow } from './CTableRow.ts';
import type { CTableCell } from './cell/CTableCell.ts';
import type { CellStyles } from './cell/compileCell.ts';
import { tableBorderDrag } from './pointer/tableBorderDrag.ts';
import { tableDrawMode } from './pointer/tableDrawMode.ts';
import { tableHits } from './pointer/tableHits.ts';
import { tableRuler } from './pointer/tableRuler.ts';
import { tableBorders } from './tableBorders.ts';
import { CChangesTableAddRow } from './tableChanges.ts';
import { type CellNeeds, type RowNeeds, tableColumns } from './tableColumns.ts';
import { tableCommands } from './tableCommands.ts';
import { tableControls } from './tableControls.ts';
import { tableCursor } from './tableCursor.ts';
import { tableDrawing } from './tableDrawing.ts';
import { tableFormatting } from './tableFormatting.ts';
import { tableGrid } from './tableGrid.ts';
import { tablePages } from './tablePages.ts';
import { tablePlaces } from './tablePlaces.ts';
import { tablePositions } from './tablePositions.ts';
import {
  type ByPage,
  type CTablePage,
  CTableRecalcInfo,
  type CTableRowsInfo,
  newHeaderInfo,
  type TablePosition,
} from './tableRecords.ts';
import { tableReview } from './tableReview.ts';
import { tableRows } from './tableRows.ts';
import { tableSelecting } from './tableSelecting.ts';
import { newTableSelection, tableSelection } from './tableSelection.ts';
import { tableSettings } from './tableSettings.ts';
import { tableSizes } from './tableSizes.ts';
import { tableStructure } from './tableStructure.ts';
import { tableTransfer } from './tableTransfer.ts';
import { tableWalks } from './tableWalks.ts';

const groups = [
  tableFormatting,
  tableGrid,
  tableColumns,
  tableBorders,
  tablePages,
  tablePlaces,
  tableRows,
  tableRuler,
  tableDrawing,
  tableWalks,
  tableSelection,
  tableSelecting,
  tableCursor,
  tableCommands,
  tableHits,
  tableBorderDrag,
  tableStructure,
  tableSettings,
  tableSizes,
  tablePositions,
  tableDrawMode,
  tableTransfer,
  tableControls,
  tableReview,
] as const;

export interface CTable extends MethodsBeyond<CDocumentContentElementBase, typeof groups> {}

/** What a table asks of the view. */
export interface TableView {
  readonly IsMobileVersion?: boolean;
  Set_RulerState_Table?(markup: CTableMarkup): void;
  /** A border is being dragged. */
  UpdateTableRuler?(isColumn: boolean, index: number, position: number, page: number): void;
  StartTrackTable?(outline: CTableOutline<CTable>, transform: CMatrix | null): void;
}

/** The distance of a floating table from the text around it. */
const usualDistance = 3.2;

/** A table of a text document, or of a slide. */
export class CTable extends CDocumentContentElementBase {
  Content: CTableRow[] = [];
  /** The widths of the grid's columns as they are stored. */
  TableGrid: number[];
  /** The grid before a tracked change of it. */
  TableGridChange: number[] | undefined = undefined;
  Pr = new CTablePr();
  TableStyle: string | null = null;
  TableLook = new CTableLook();
  /** False for a table that floats. */
  Inline: boolean;
  PositionH: TablePosition = { RelativeFrom: c_oKweHAnchor.Page, Align: false, Value: 0 };
  PositionV: TablePosition = { RelativeFrom: c_oKweVAnchor.Page, Align: false, Value: 0 };
  Distance = { L: usualDistance, T: 0, R: usualDistance, B: 0 };
  Rows: number;
  Cols: number;
  bPresentation: boolean;
  DrawingDocument: object | null;
  private ownDocument: LogicDocument | null;
  CompiledPr: { Pr: CompiledStyle | null; NeedRecalc: boolean; Cells: CellStyles | null } = {
    Pr: null,
    NeedRecalc: true,
    Cells: null,
  };

  /** Goes up when rows and cells must compile their formatting anew. */
  CompiledVersion = 0;

  private cursorCell: CTableCell | null = null;
  Selection = newTableSelection();
  ApplyToAll = false;
  Markup = new CTableMarkup(this);

  // The layout
  X_origin = 0;
  Pages: CTablePage[] = [];
  RowsInfo: CTableRowsInfo[] = [];
  /** By rows; what stands at −1 is the line above the first one. */
  TableRowsBottom: ByPage[] = [];
  HeaderInfo = newHeaderInfo();
  /** What the cells need, as they were measured last. */
  CellNeeds: CellNeeds | null = null;
  MeasuredWith: RowNeeds['measuredWith'] = [];
  TableGridCalc: number[] = [];
  /** The right edges of the columns; at −1 stands the left edge of the first one. */
  TableSumGrid: number[] = [];
  MaxTopBorder: number[] = [];
  MaxBotBorder: number[] = [];
  MaxBotMargin: number[] = [];
  RecalcInfo = new CTableRecalcInfo();
  /** The frame for which the grid was worked out last. */
  CalculatedPageFields: ContentFrame | null = null;
  /** The room between the edges of the text, before floating objects narrow it. */
  WidthRange = 0;

  constructor(
    drawingDocument: object | null = null,
    parent: BlockContainer | null = null,
    isInline = true,
    rowCount = 0,
    columnCount = 0,
    grid: readonly number[] = [],
    isPresentation = false,
  ) {
    super(parent);
    this.DrawingDocument = drawingDocument;
    this.ownDocument = parent?.GetLogicDocument() ?? null;
    this.Inline = isInline;
    this.Rows = rowCount;
    this.Cols = columnCount;
    this.TableGrid = [...grid];
    this.bPresentation = isPresentation;
    if (isPresentation) this.Pr = CTablePr.forSlides();
    if (rowCount > 0 && columnCount > 0)
      for (let index = 0; index < rowCount; index++) this.Content.push(new CTableRow(this, columnCount, grid));
    this.Internal_ReIndexing();
    this.CurCell = this.Content[0]?.Content[0] ?? null;
    g_oTableId.Add(this, this.Id);
    this.listRevisions();
  }

  /** The cell with the cursor. Others may have merged it with the one above it: then the cursor is there. */
  get CurCell(): CTableCell | null {
    return this.cursorCell && this.shownCell(this.cursorCell);
  }
  set CurCell(cell: CTableCell | null) {
    this.cursorCell = cell;
  }

  GetType(): number {
    return type_Table;
  }
  /** A table without rows on the same grid. */
  createLike(): CTable {
    return new CTable(this.DrawingDocument, this.Parent, this.Inline, 0, 0, this.private_CopyTableGrid());
  }
  /** A table of one cell, to stand in a cell of this one. */
  createInner(cell: CTableCell, width: number): CTable {
    return new CTable(this.DrawingDocument, cell.Content, true, 1, 1, [width]);
  }
  getView(): TableView | null {
    return (this.DrawingDocument ?? editor?.WordControl?.m_oDrawingDocument ?? null) as TableView | null;
  }
  /** Slides are read before their presentation is open: their tables ask for it when they need it. */
  get LogicDocument(): LogicDocument | null {
    return this.bPresentation ? (this.Parent?.GetLogicDocument() ?? null) : this.ownDocument;
  }
  GetLogicDocument(): LogicDocument | null {
    return this.LogicDocument;
  }
  override Set_Parent(parent: BlockContainer | null): void {
    // Without its document, a table that another has added knows no styles.
    if (parent !== this.Parent) this.Recalc_CompiledPr2();
    this.Parent = parent;
    this.ownDocument = parent?.GetLogicDocument() ?? this.ownDocument;
  }
  override IsInline(): boolean {
    return this.Inline || this.LogicDocument?.isReadMode?.() === true;
  }
  GetRowsCount(): number {
    return this.Content.length;
  }
  GetRow(index: number): CTableRow | null {
    return this.Content[index] ?? null;
  }

  override Copy(parent?: BlockContainer | null, options?: CopyOptions): this;
  override Copy(parent: BlockContainer | null = this.Parent, options?: CopyOptions): CTable {
    const rows = this.rowsOfCopy(options);
    const copy = this.copyWith(parent, (row, table) => row.Copy(table, options), rows);
    if (rows.length < this.Content.length) copy.CorrectVMerge();
    return copy;
  }

  /** The rows that a copy has. A table that tracked changes have removed as a whole is copied as one. */
  rowsOfCopy(options?: CopyOptions): readonly CTableRow[] {
    const rows = this.Content.filter((row) => !row.isLeftOut(options));
    return rows.length ? rows : this.Content;
  }

  /** A table like this one, with the rows that `take` makes of its own. */
  copyWith(
    parent: BlockContainer | null,
    take: (row: CTableRow, table: CTable) => CTableRow,
    rows: readonly CTableRow[] = this.Content,
  ): CTable {
    const grid = this.private_CopyTableGrid();
    const copy = new CTable(this.DrawingDocument, parent, this.Inline, 0, 0, grid, this.bPresentation);
    const { Distance, PositionH, PositionV, TableStyle } = this;
    copy.Set_Distance(Distance.L, Distance.T, Distance.R, Distance.B);
    copy.Set_PositionH(PositionH.RelativeFrom, PositionH.Align, PositionH.Value);
    copy.Set_PositionV(PositionV.RelativeFrom, PositionV.Align, PositionV.Value);
    copy.Set_TableStyle(TableStyle);
    copy.Set_TableLook(this.TableLook.Copy());
    copy.SetPr(this.Pr.Copy());
    copy.Rows = rows.length;
    copy.Cols = this.Cols;
    for (const [index, row] of rows.entries()) {
      const rowCopy = take(row, copy);
      rowCopy.Recalc_CompiledPr();
      History.Add(new CChangesTableAddRow(copy, index, [rowCopy]));
      copy.Content[index] = rowCopy;
    }
    copy.Internal_ReIndexing();
    copy.private_UpdateTableGrid();
    copy.Recalc_CompiledPr2();
    copy.CurCell = copy.Content[0]?.Content[0] ?? null;
    takeOwnControls(copy);
    return copy;
  }

  // Co-editing

  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(historyitem_type_Table);
    writer.WriteLong(type_Table);
    writer.WriteString2(this.Id);
    writer.WriteString2(this.TableStyle ?? '');
    writer.WriteBool(this.Inline);
    writer.WriteLong(this.TableGrid.length);
    for (const width of this.TableGrid) writer.WriteDouble(width);
    for (const place of [this.X_origin, this.X, this.Y, this.XLimit, this.YLimit]) writer.WriteDouble(place);
    this.Pr.Write_ToBinary(writer);
    writer.WriteLong(this.Content.length);
    for (const row of this.Content) writer.WriteString2(row.Id);
    writer.WriteBool(this.bPresentation);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    this.Prev = null;
    this.Next = null;
    reader.GetLong();
    this.Id = reader.GetString2();
    this.TableStyle = reader.GetString2() || null;
    this.Inline = reader.GetBool();
    this.TableGrid = [];
    for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--)
      this.TableGrid.push(reader.GetDouble());
    this.X_origin = reader.GetDouble();
    this.X = reader.GetDouble();
    this.Y = reader.GetDouble();
    this.XLimit = reader.GetDouble();
    this.YLimit = reader.GetDouble();
    this.Pr = new CTablePr();
    this.Pr.Read_FromBinary(reader);
    this.Recalc_CompiledPr();
    this.Content = [];
    for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) {
      const row = g_oTableId.Get_ById<CTableRow>(reader.GetString2());
      if (!row) continue;
      row.Table = this;
      this.Content.push(row);
    }
    this.bPresentation = reader.GetBool();
    this.Internal_ReIndexing();
    const view = editor?.WordControl?.m_oDrawingDocument;
    if (view) {
      this.DrawingDocument = view;
      this.ownDocument = view.m_oLogicDocument ?? null;
    }
    this.CurCell = this.Content[0]?.Content[0] ?? null;
    this.listRevisions();
  }

  /** The table comes with rows about which nobody has decided yet. */
  private listRevisions(): void {
    if (this.Content.some((row) => row.GetReviewType() !== reviewtype_Common)) this.updateTrackRevisions();
  }
}
addMethods(CTable, groups);
registerObjectClass(historyitem_type_Table, () => new CTable());
