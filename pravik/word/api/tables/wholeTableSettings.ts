/*
 * Reads the settings of a table into a record for the dialog, and writes such a record back.
 * readTable and readCellLooks compare the cells and keep what they share; applyTable changes the
 * table first, then its cells and rows, and then its place. A field that is undefined means that
 * cells differ or that nothing is to change, so a record can go back without evening out what
 * differed. Null is a value of its own: for a width it means none, for one margin of a cell that
 * it differs. applyTable opens no step to undo, so its caller has to do that.
 */
import {
  align_Left,
  c_oKweHAnchor,
  c_oKweVAnchor,
  tbllayout_AutoFit,
  tbllayout_Fixed,
  tblwidth_Auto,
  tblwidth_Mm,
  tblwidth_Pct,
  vertalignjc_Top,
} from '../../../common/base/codes/textFormatting.ts';
import {
  type AnchorPlace,
  CImagePositionH,
  CImagePositionV,
  kwe_CPaddings,
} from '../../../common/format/interface/drawingProperties.ts';
import { CTableMargins } from '../../../common/formatting/table/CTableMargins.ts';
import { CTableMeasurement } from '../../../common/formatting/table/CTableMeasurement.ts';
import { borderOf, shadeOf } from '../../interface/formattingState.ts';
import { CBorders, kwe_CTextBorder } from '../../interface/paragraphRecords.ts';
import {
  CBackground,
  CMargins,
  type CTableProp,
  cellMarginFlags,
  type TableWidth,
} from '../../interface/tableRecords.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CTableCell } from '../../table/cell/CTableCell.ts';
import type { TablePosition } from '../../table/tableRecords.ts';
import { borderFrom } from '../formatting/paragraphFormattingApi.ts';

// The settings of a table that the dialog has and the panel has not.

const near = 0.005;
const sides = ['Left', 'Top', 'Right', 'Bottom'] as const;

/**
 * Widths that went through a conversion of units seldom match exactly, so numbers less than 0.005
 * apart count as one. Everything else must be identical, so objects made anew never match.
 */
function isSame(first: unknown, second: unknown): boolean {
  if (typeof first === 'number' && typeof second === 'number') return Math.abs(first - second) < near;
  return first === second;
}

/** What all have in common; nothing where they differ. */
function common<Item, Value>(items: readonly Item[], read: (item: Item) => Value): Value | undefined {
  const [first, ...others] = items;
  // An empty list has nothing in common, and gives the same answer as items that differ.
  if (first === undefined) return undefined;
  const value = read(first);
  // Each item is compared with the first, not with its neighbour: 10, 10.004 and 9.996 count as
  // one and give 10.
  return others.every((item) => isSame(read(item), value)) ? value : undefined;
}

/**
 * Only millimetres and per cent make a width to show; any other type, such as an automatic one,
 * becomes null.
 */
const widthOf = (width: CTableMeasurement | null | undefined): TableWidth | null =>
  width && (width.IsMM() || width.IsPercent()) ? { Value: width.W, IsPercent: width.IsPercent() } : null;

const measurementOf = (width: TableWidth | null): CTableMeasurement =>
  width
    ? new CTableMeasurement(width.IsPercent ? tblwidth_Pct : tblwidth_Mm, width.Value)
    : new CTableMeasurement(tblwidth_Auto, 0);

/** The widths of cells as one. */
function commonWidth(cells: readonly CTableCell[]): TableWidth | null | undefined {
  // Missing widths are read as null, because undefined already stands for a difference. Unit and
  // number are compared apart, as two fresh objects would never be equal.
  const isPercent = common(cells, (cell) => widthOf(cell.GetW())?.IsPercent ?? null);
  const value = common(cells, (cell) => widthOf(cell.GetW())?.Value ?? null);
  // Cells of 50 per cent and 50 mm agree in the number but not in the unit, so they have no common
  // width. Cells that all have none go on to the next line and give null.
  if (isPercent === undefined || value === undefined) return undefined;
  return value === null ? null : { Value: value, IsPercent: isPercent === true };
}

function marginsOf(table: CTable): CMargins {
  const margins = table.Get_TableCellMar();
  const record = new CMargins();
  // The record names the sides as they are seen, the table as it stores them. The same sideSeen
  // serves for reading and for writing, so applying it twice has to lead back to the same side.
  for (const side of sides) record[side] = margins[table.sideSeen(side)]?.W ?? 0;
  return record;
}

function cellMarginsOf(table: CTable, cells: readonly CTableCell[]): CMargins {
  const record = new CMargins();
  // This asks where margins come from, not how large they are: cells with their own and cells that
  // follow the table count as different even where the numbers agree.
  const hasOwn = common(cells, ({ Pr }) => Boolean(Pr.TableCellMar));
  for (const side of sides) record[side] = common(cells, (cell) => cell.ownMargin(table.sideSeen(side)).W) ?? null;
  const isOne = hasOwn !== undefined && sides.every((side) => record[side] !== null);
  // With one origin and four known sides the flag tells whose margins they are. A single side that
  // is null is enough for different.
  record.Flag = !isOne ? cellMarginFlags.different : hasOwn ? cellMarginFlags.own : cellMarginFlags.ofTable;
  return record;
}

/**
 * The table keeps one Value that is either a distance or a code of alignment, as Align tells. The
 * record has a field for each, and the one that does not apply is null.
 */
const positionOf = <Position extends CImagePositionH>(
  position: Position,
  { RelativeFrom, Align, Value }: TablePosition,
): Position =>
  Object.assign(position, {
    RelativeFrom,
    UseAlign: Align,
    Align: Align ? Value : null,
    Value: Align ? null : Value,
    Percent: false,
  });

/** Where a table is, counted from what a floating one can be placed by. */
const placeOf = (table: CTable): AnchorPlace => ({
  Calculate_X_Value(area) {
    const { X } = table.anchorFrame(0, area === c_oKweHAnchor.Text, area === c_oKweHAnchor.Page);
    // With the table at 30, the frame at 25 and a correction of 2, the offset is 30 - 25 - 2 = 3.
    // Before a first layout there is no page, and the frame itself stands in for the place of the
    // table.
    return (table.Pages[0]?.X ?? X) - X - table.GetTableOffsetCorrection();
  },
  Calculate_Y_Value(area) {
    const { Y } = table.anchorFrame(0, area === c_oKweVAnchor.Text, area === c_oKweVAnchor.Page);
    return (table.Pages[0]?.Y ?? Y) - Y;
  },
});

/** The borders and the background of some cells; what differs is not set. */
export function readCellLooks(table: CTable, cells: readonly CTableCell[], record: CTableProp): void {
  record.CellBorders = new CBorders();
  const found = table.getAreaBorders(cells);
  for (const side of [...sides, 'InsideV', 'InsideH'] as const) {
    const [first, ...others] = found[side];
    // A side without borders to look at, such as an inner one of a single cell, stays unset.
    if (!first) continue;
    // Borders that are all none are not compared, since whatever else they hold does not show. The
    // first one stands for them, and the side reads as having no border.
    const isNone = found[side].every((border) => border.IsNone());
    const shared = isNone ? first : others.reduce((one, other) => table.Internal_CompareBorders2(one, other), first);
    record.CellBorders[side] = borderOf(shared, table);
  }
  readBackground(table, cells, record);
}

/** The background of some cells; none is set where they have different ones. */
export function readBackground(table: CTable, cells: readonly CTableCell[], record: CTableProp): void {
  const shades = cells.map((cell) => shadeOf(cell.Get_Shd(), table) ?? null);
  const [shade = null] = shades;
  // A cell without a shade is null and gives undefined for r, g and b, so it matches other cells
  // without one and differs from coloured ones.
  const isShared = shades.every((one) => one?.r === shade?.r && one?.g === shade?.g && one?.b === shade?.b);
  record.CellsBackground = isShared ? new CBackground() : undefined;
  if (!record.CellsBackground) return;
  // 0 says that there is a colour and 1 that there is none; tblApply reads the value in the same
  // way.
  record.CellsBackground.Value = shade ? 0 : 1;
  if (shade) record.CellsBackground.Color = shade;
}

export function readTable(table: CTable, record: CTableProp): void {
  const { TablePr } = table.Get_CompiledPr(false);
  // These are the cells at the cursor or in the selection, the same that applyCells writes to.
  const cells = table.areaCells(false);
  // Cells of one row share their row object, and the set keeps each row once.
  const rows = [...new Set(cells.map(({ Row }) => Row!))];
  record.TableWidth = widthOf(TablePr.TableW);
  record.AutoFit = !table.hasFixedColumns();
  record.TableMargins = marginsOf(table);
  // The first row speaks for the table. applyTable takes the spacing off the rows, so they agree
  // once it has been set here.
  record.CellSpacing = table.Content[0]?.Get_CellSpacing() ?? null;
  // A side without a border gets one with the value 0 here, so that it is shown as none and not as
  // unknown.
  record.TableBorders = new CBorders();
  for (const side of sides)
    record.TableBorders[side] =
      borderOf(TablePr.TableBorders[table.sideSeen(side)], table) ?? new kwe_CTextBorder({ Value: 0 });
  record.CellsWidth = commonWidth(cells);
  record.CellMargins = cellMarginsOf(table, cells);
  record.CellsVAlign = common(cells, (cell) => cell.Get_VAlign() ?? vertalignjc_Top);
  record.CellsTextDirection = common(cells, (cell) => cell.Get_TextDirection());
  record.CellsNoWrap = common(cells, (cell) => cell.GetNoWrap());
  record.RowsHeader = common(rows, (row) => row.IsHeader());
  // The table stores the opposite, CantSplit, and a row that does not say may break. applyCells
  // turns the value round again.
  record.RowsCanBreak = common(rows, (row) => row.Get_CompiledPr(false).CantSplit !== true);
  record.Floating = !table.Inline;
  record.TableAlign = table.getAlignment() ?? align_Left;
  record.isFromRight = table.isMirrored();
  record.TableIndent = table.Pr.TableInd ?? TablePr.TableInd ?? 0;
  const { L: Left, T: Top, R: Right, B: Bottom } = table.Distance;
  record.TablePaddings = Object.assign(new kwe_CPaddings(), { Left, Top, Right, Bottom });
  record.anchor = placeOf(table);
  record.PositionH = positionOf(new CImagePositionH(), table.PositionH);
  record.PositionV = positionOf(new CImagePositionV(), table.PositionV);
  record.Title = TablePr.TableCaption ?? '';
  record.Description = TablePr.TableDescription ?? '';
}

// Applying

function applyCells(table: CTable, record: CTableProp): void {
  const { CellsWidth, CellMargins, CellsVAlign, CellsTextDirection, CellsNoWrap, RowsHeader, RowsCanBreak } = record;
  const cells = table.areaCells(false);
  if (CellsWidth !== undefined) {
    // Only a width in millimetres can move the column. Per cent and none change just what the
    // cells ask for.
    if (CellsWidth && !CellsWidth.IsPercent) table.SetColumnWidth(CellsWidth.Value);
    // Each cell gets a measurement of its own, so no two of them share an object that one could
    // change for the other.
    for (const cell of cells) cell.SetW(measurementOf(CellsWidth));
  }
  for (const cell of cells) {
    // Null takes the cell's own margins away, and it follows the table again.
    if (CellMargins?.Flag === cellMarginFlags.ofTable) cell.Set_Margins(null);
    else if (CellMargins) {
      const margins = new CTableMargins();
      // What a cell sets for one side, it sets for all.
      for (const side of sides)
        margins[side] = new CTableMeasurement(tblwidth_Mm, CellMargins[table.sideSeen(side)] ?? cell.ownMargin(side).W);
      // A record whose four sides are all null says nothing new, and writing it would give own
      // margins to cells that follow the table. With one side set, the others are filled with what
      // the cell has now.
      if (sides.some((side) => CellMargins[side] !== null)) cell.Set_Margins(margins);
    }
    if (CellsVAlign !== undefined) cell.Set_VAlign(CellsVAlign);
    if (CellsTextDirection !== undefined) cell.Set_TextDirectionFromApi(CellsTextDirection);
    if (CellsNoWrap !== undefined) cell.SetNoWrap(CellsNoWrap);
  }
  for (const row of new Set(cells.map(({ Row }) => Row!))) {
    if (RowsHeader !== undefined) row.SetHeader(RowsHeader);
    if (RowsCanBreak !== undefined) row.SetCantSplit(!RowsCanBreak);
  }
}

/** What is not said about a place stays as it is. */
function placeFrom(position: CImagePositionH | undefined, now: TablePosition): [number, boolean, number] {
  // Null and undefined both count as not said. To go from a distance of 12 to an alignment without
  // naming one gives 0, because the 12 would be read as a code; if the kind stays, the 12 stays
  // too.
  const isAligned = position?.UseAlign ?? now.Align;
  const value = isAligned ? position?.Align : position?.Value;
  return [position?.RelativeFrom ?? now.RelativeFrom, isAligned, value ?? (isAligned === now.Align ? now.Value : 0)];
}

function applyPlace(table: CTable, record: CTableProp): void {
  const { Floating, TableAlign, TableIndent, TablePaddings, PositionH, PositionV } = record;
  // Floating is the opposite of Inline, so the two being equal means a change; undefined equals
  // neither. The call comes before the setters, so that rejecting a tracked change can bring back
  // the earlier state.
  if (Floating === table.Inline || TablePaddings || PositionH || PositionV) table.private_AddPrChange();
  if (Floating !== undefined && Floating === table.Inline) {
    if (Floating) {
      // Text begins to flow around the table where it stands.
      const place = placeOf(table);
      const { Text } = c_oKweHAnchor;
      // Both offsets come from the last layout, so the table should have been laid out before it
      // starts to float.
      table.Set_PositionH(Text, false, place.Calculate_X_Value(Text));
      table.Set_PositionV(c_oKweVAnchor.Text, false, place.Calculate_Y_Value(c_oKweVAnchor.Text));
    }
    table.Set_Inline(!Floating);
  }
  if (TableAlign !== undefined) table.Set_TableAlign(TableAlign);
  if (TableIndent !== undefined) table.Set_TableInd(TableIndent);
  if (TablePaddings) {
    const { Left, Top, Right, Bottom } = TablePaddings;
    table.Set_Distance(Left, Top, Right, Bottom);
  }
  // This comes after the start of floating on purpose: a record that names only part of a place
  // gets the rest from the position set just above.
  if (PositionH) table.Set_PositionH(...placeFrom(PositionH, table.PositionH));
  if (PositionV) table.Set_PositionV(...placeFrom(PositionV, table.PositionV));
}

export function applyTable(table: CTable, record: CTableProp): void {
  const { TableWidth, AutoFit, TableMargins, CellSpacing, TableBorders, Title, Description } = record;
  // Columns that have fitted their text stay as they are now.
  if (AutoFit === false && !table.hasFixedColumns() && table.TableGridCalc.length === table.TableGrid.length)
    table.SetTableGrid(table.TableGridCalc);
  // The layout changes only after hasFixedColumns was asked. The other way round the columns would
  // already count as fixed, and their computed widths would not be kept.
  if (AutoFit !== undefined) table.Set_TableLayout(AutoFit ? tbllayout_AutoFit : tbllayout_Fixed);
  if (TableWidth !== undefined) {
    // Columns of a fixed width come to that of the table only by getting other ones.
    if (TableWidth && !TableWidth.IsPercent) table.resizeWidth(TableWidth.Value);
    // Null gives an automatic width of 0, while undefined never gets here and leaves the width
    // alone.
    const { Type, W } = measurementOf(TableWidth);
    table.Set_TableW(Type, W);
  }
  if (TableMargins) {
    const now = table.Get_TableCellMar();
    // The order left, top, right, bottom is that of sides and of the call below. A margin the
    // record leaves out keeps its present value, or 0 if there is none.
    const [left, top, right, bottom] = sides.map((side) => TableMargins[table.sideSeen(side)] ?? now[side]?.W ?? 0);
    table.Set_TableCellMar(left, top, right, bottom);
  }
  if (CellSpacing !== undefined) {
    table.Set_TableCellSpacing(CellSpacing);
    // A row with a spacing of its own would not follow the table, so that of each row is removed.
    for (const row of table.Content) row.Set_CellSpacing(undefined);
  }
  for (const side of sides) {
    const border = TableBorders?.[side];
    if (border) table.setTableBorder(table.sideSeen(side), borderFrom(border));
  }
  applyCells(table, record);
  applyPlace(table, record);
  // An empty text counts as set and replaces the old one; only undefined keeps it.
  if (Title !== undefined) table.Set_TableCaption(Title);
  if (Description !== undefined) table.Set_TableDescription(Description);
}
