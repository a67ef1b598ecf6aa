/*
 * Rebuilds tables from JSON as CTable objects, along one path for tables in text and another for
 * tables in drawings. Both make the table from its grid widths, set its properties and then hand
 * the rows to readRows, which calls back to have each row built. A row builds its own cells, and
 * fillCell moves the content into each. The text path passes one context down through its rows and
 * cells, while each drawing cell starts with a new one. TableMarkupFromJSON stands apart and turns
 * stored numbers into the markup of a given table.
 */
import {
  c_oKweShd,
  tbllayout_Fixed,
  vmerge_Continue,
  vmerge_Restart,
} from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CDocumentShd } from '../../../common/formatting/CDocumentShd.ts';
import { CTablePr } from '../../../common/formatting/table/CTablePr.ts';
import { CTableRowHeight } from '../../../common/formatting/table/CTableRowHeight.ts';
import { CTableMarkup } from '../../../common/graphics/CTableMarkup.ts';
import type { CGraphicFrame } from '../../../common/shapes/objects/CGraphicFrame.ts';
import type { CDocumentContentBase } from '../../../word/content/CDocumentContentBase.ts';
import { CTable } from '../../../word/table/CTable.ts';
import { CTableRow } from '../../../word/table/CTableRow.ts';
import { CTableCell } from '../../../word/table/cell/CTableCell.ts';
import { emu, flag, isObject, list, listOf, number, objectOf, text, twips } from '../base/node.ts';
import { fillNode } from '../drawings/fills.ts';
import type { ReaderFromJSON } from '../ReaderFromJSON.ts';
import { type ContentContext, newContext } from './readContent.ts';
import { reviewInfo, reviewTypes } from './reviews.ts';
import { readAround } from './surroundings.ts';
import { cellProperties, drawingCellProperties, lookNode, rowProperties, tableProperties } from './tableProperties.ts';

const usualHeight = 5;

export const tableReading = methodsOf<ReaderFromJSON>()({
  TableFromJSON(json: unknown, parent: CDocumentContentBase | null, context = newContext()): CTable {
    const { tblGrid, tblPr, content, bPresentation, tblGridChange } = objectOf(json);
    const grid = listOf(tblGrid).map((column) => twips.read(objectOf(column)['w'], this) ?? 0);
    const { DrawingDocument } = this.document;
    const table = new CTable(DrawingDocument, parent ?? this.document, true, 0, 0, grid, bPresentation === true);
    // Style, look and position reach the table through its own setters, so they are split off here
    // and only the remaining keys go to tableProperties.
    const { tblStyle, tblLook, tblpPr, ...properties } = objectOf(tblPr);
    const style = this.RestoredStylesMap.get(String(tblStyle));
    if (style) table.Set_TableStyle2(style.GetId());
    const look = lookNode.read(tblLook, this);
    if (look) table.Set_TableLook(look);
    table.SetPr(tableProperties.read(properties, this) ?? new CTablePr());
    if (isObject(tblpPr)) this.placeTable(tblpPr, table);
    table.TableGridChange = list(twips).read(tblGridChange, this);
    this.readRows(content, table, (row, index) => this.TableRowFromJSON(row, table, index, context));
    return table;
  },
  // The index handed to read is the number of rows added so far. A row without cells is dropped,
  // so for rows of 2, 0 and 3 cells the second and third are both read with index 1, and the kept
  // rows have indexes 0 and 1.
  readRows(json: unknown, table: CTable, read: (row: unknown, index: number) => CTableRow): void {
    for (const row of listOf(json)) {
      const made = read(row, table.Content.length);
      if (made.Content.length) table.private_AddRow(table.Content.length, 0, true, made);
    }
    // Rows without cells were left out above, so a first row has a first cell. A table with no
    // rows keeps the CurCell it had.
    const [first] = table.Content;
    if (first) table.CurCell = first.Content[0]!;
  },
  placeTable(json: unknown, table: CTable): void {
    const { positionH, positionV, distance } = objectOf(json);
    // The tuple follows the argument order of Set_PositionH and Set_PositionV. The value is read
    // as a plain number, with no conversion from twips, and a missing node gives 0, false, 0.
    const place = (given: unknown): [number, boolean, number] => {
      const { relativeFrom, isAlign, value } = objectOf(given);
      return [number.read(relativeFrom, this) ?? 0, isAlign === true, number.read(value, this) ?? 0];
    };
    const [left, top, right, bottom] = ['L', 'T', 'R', 'B'].map(
      (side) => number.read(objectOf(distance)[side], this) ?? 0,
    );
    table.Set_Inline(false);
    table.Set_PositionH(...place(positionH));
    table.Set_PositionV(...place(positionV));
    table.Set_Distance(left!, top!, right!, bottom!);
  },

  // A negative index leaves row.Index as the constructor set it. Cells are appended at the current
  // length, and the row is re-indexed once, after the last of them.
  TableRowFromJSON(json: unknown, table: CTable, index: number, context: ContentContext): CTableRow {
    const given = objectOf(json);
    const row = new CTableRow(table, 0);
    if (index >= 0) row.Index = index;
    const type = reviewTypes.read(given['reviewType'], this);
    const info = reviewInfo.read(given['reviewInfo'], this);
    // A review type without its info is set together with the info the new row already has.
    if (type !== undefined) row.SetReviewTypeWithInfo(type, info ?? row.GetReviewInfo());
    const properties = rowProperties.read(given['trPr'], this);
    if (properties) row.Set_Pr(properties);
    for (const cell of listOf(given['content']))
      row.Add_Cell(row.Content.length, row, this.TableCellFromJSON(cell, row, context), false);
    row.Internal_ReIndexing();
    readAround(given, row, context.controls, this);
    return row;
  },
  TableCellFromJSON(json: unknown, row: CTableRow, context: ContentContext): CTableCell {
    const { tcPr, content } = objectOf(json);
    const cell = new CTableCell(row);
    const properties = cellProperties.read(tcPr, this);
    if (properties) cell.Set_Pr(properties);
    this.fillCell(cell, content, context);
    readAround(json, cell, context.controls, this);
    return cell;
  },
  // The content is first read into a separate object with this cell as its parent. The cell's own
  // content is then emptied, so that the positions counted from 0 fit and nothing from before is
  // left among the elements moved in.
  fillCell(cell: CTableCell, json: unknown, context: ContentContext): void {
    const { Content: own } = this.DocContentFromJSON(json, cell, context);
    cell.Content.Internal_Content_RemoveAll();
    for (const [index, element] of own.entries()) cell.Content.Internal_Content_Add(index, element, false);
  },

  // Tables of drawings

  DrawingTableFromJSON(json: unknown, frame: CGraphicFrame): CTable {
    const { tblGrid, tblPr, content } = objectOf(json);
    // Drawing tables give their widths in EMU, where text tables give twips.
    const grid = listOf(tblGrid).map((column) => emu.read(objectOf(column)['w'], this) ?? 0);
    const table = new CTable(this.document.DrawingDocument, frame.content, false, 0, 0, grid, true);
    const properties = this.DrawingTablePrFromJSON(table, tblPr);
    properties.TableLayout = tbllayout_Fixed;
    table.SetPr(properties);
    this.readRows(content, table, (row, index) => this.DrawingTableRowFromJSON(row, table, index));
    return table;
  },
  // With a null table the look and the style have nowhere to go, and only the returned properties
  // carry anything.
  DrawingTablePrFromJSON(table: CTable | null, json: unknown): CTablePr {
    const given = objectOf(json);
    const properties = CTablePr.forSlides();
    // The look flags lie directly among the other properties. One key is enough, even with the
    // value false, but without any of them the table keeps the look it has.
    const hasLook = ['bandCol', 'bandRow', 'firstCol', 'firstRow', 'lastCol', 'lastRow'].some((key) => key in given);
    const look = hasLook ? lookNode.read(given, this) : undefined;
    if (look) table?.Set_TableLook(look);
    const fill = fillNode.read(given['fill'], this);
    if (fill) properties.Shd = Object.assign(new CDocumentShd(), { Value: c_oKweShd.Clear, Unifill: fill });
    const name = text.read(given['tblStyle'], this) ?? '';
    // Styles restored from the JSON go first; the name itself is looked up by knownTableStyle when
    // the map has no entry for it.
    const style = this.RestoredStylesMap.get(name)?.GetId() ?? (name && this.knownTableStyle(name));
    if (style) table?.Set_TableStyle2(style);
    return properties;
  },
  DrawingTableRowFromJSON(json: unknown, table: CTable, index: number): CTableRow {
    const { content, h } = objectOf(json);
    const row = new CTableRow(table, 0);
    if (index >= 0) row.Index = index;
    // The change is made on a copy and handed over by Set_Pr, so the row's current properties are
    // not altered in place. The fallback height is not converted, so it has to be in the unit that
    // emu.read returns.
    const properties = row.Pr.Copy();
    properties.Height = new CTableRowHeight(emu.read(h, this) ?? usualHeight, 0);
    row.Set_Pr(properties);
    // Entries marked cellEmpty make no cell: a cell, a cellEmpty and a cell become two cells at
    // positions 0 and 1. A row of nothing but such entries ends without cells, and readRows drops
    // it.
    for (const cell of listOf(content))
      if (objectOf(cell)['type'] !== 'cellEmpty')
        row.Add_Cell(row.Content.length, row, this.DrawingTableCellFromJSON(cell, row), false);
    row.Internal_ReIndexing();
    return row;
  },
  DrawingTableCellFromJSON(json: unknown, row: CTableRow): CTableCell {
    const given = objectOf(json);
    const cell = new CTableCell(row);
    const properties = drawingCellProperties.read(given['tcPr'], this) ?? cell.Pr.Copy();
    const span = number.read(given['gridSpan'], this);
    if (span !== undefined) properties.GridSpan = span;
    if (flag.read(given['hMerge'], this)) properties.HMerge = vmerge_Continue;
    // A rowSpan of 3 starts a vertical merge, while 1 or none does not. The number itself is not
    // stored, as the cells below join through their own vMerge. A span above 1 wins if a cell has
    // both.
    const isFirst = (number.read(given['rowSpan'], this) ?? 1) > 1;
    if (isFirst) properties.VMerge = vmerge_Restart;
    else if (flag.read(given['vMerge'], this)) properties.VMerge = vmerge_Continue;
    cell.Set_Pr(properties);
    this.fillCell(cell, given['content'], newContext());
    return cell;
  },

  TableMarkupFromJSON(json: unknown, table: CTable): CTableMarkup {
    const { cols, curCol, curRow, internal, margins, rows, transformX, transformY, x } = objectOf(json);
    const { cellIndex, pageNum, rowIndex } = objectOf(internal);
    // Numbers are taken as they stand, without unit conversion, and missing ones become 0.
    const of = (value: unknown): number => number.read(value, this) ?? 0;
    const markup = new CTableMarkup(table);
    markup.Cols = listOf(cols).map(of);
    markup.Margins = listOf(margins).map((one) => ({
      Left: of(objectOf(one)['Left']),
      Right: of(objectOf(one)['Right']),
    }));
    markup.Rows = listOf(rows).map((one) => ({ Y: of(objectOf(one)['Y']), H: of(objectOf(one)['H']) }));
    markup.Internal = { CellIndex: of(cellIndex), PageNum: of(pageNum), RowIndex: of(rowIndex) };
    [markup.CurCol, markup.CurRow, markup.X] = [of(curCol), of(curRow), of(x)];
    [markup.TransformX, markup.TransformY] = [of(transformX), of(transformY)];
    return markup;
  },
});
