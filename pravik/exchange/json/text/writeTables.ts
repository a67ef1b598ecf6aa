/*
 * Writes tables as JSON in two forms that share little beyond the style and the look. The document
 * form goes from table to row to cell with one set of maps, gives widths in twips, and lets text
 * flow around a table. The drawing form gives lengths in EMU and walks a computed grid instead of
 * the cells of each row, so that places covered by a merged cell get a node too. Cell content of
 * both goes through SerDocContent: with the shared maps in a document, with maps of its own in a
 * drawing. The layout markup of a table is copied by a separate method.
 */
import { methodsOf } from '../../../common/base/methods.ts';
import type { CTableMarkup } from '../../../common/graphics/CTableMarkup.ts';
import {
  GenerateTableWriteGrid,
  GetTableRowHeight,
  type GridPlace,
} from '../../../common/shapes/binary/tableRecords.ts';
import type { CComplexField } from '../../../word/fields/CComplexField.ts';
import type { CTable } from '../../../word/table/CTable.ts';
import type { CTableRow } from '../../../word/table/CTableRow.ts';
import type { CTableCell } from '../../../word/table/cell/CTableCell.ts';
import { emu, type JsonObject, twips } from '../base/node.ts';
import { fillNode } from '../drawings/fills.ts';
import type { WriterToJSON } from '../WriterToJSON.ts';
import type { ContentMaps, Marks } from './contentMaps.ts';
import { reviewInfo, reviewTypes } from './reviews.ts';
import { tableStyleId } from './styleIds.ts';
import { writeAround } from './surroundings.ts';
import { cellProperties, drawingCellProperties, lookNode, rowProperties, tableProperties } from './tableProperties.ts';

/** Tables of documents, and those of drawings, which differ in units and in how merged cells travel. */
export const tableWriting = methodsOf<WriterToJSON>()({
  SerTable(
    table: CTable,
    fields: readonly CComplexField[] = [],
    comments: Marks = new Map(),
    bookmarks: Marks = new Map(),
  ): JsonObject {
    // The list of elements is empty, so the fields and marks are those that the caller passes; by
    // default there are none.
    return this.writeTable(table, this.mapsOf([], fields, comments, bookmarks));
  },

  writeTable(table: CTable, maps: ContentMaps): JsonObject {
    const { TableStyle } = table;
    // Stays empty if the table has no style. The check below also leaves the key out when the
    // writer finds no id.
    const style = TableStyle && tableStyleId.write(TableStyle, this);
    // The table properties are spread after tblLook and before tblpPr, so a later key would win
    // over an earlier one of the same name. A table that stands in the line has no tblpPr.
    return {
      bPresentation: table.bPresentation,
      tblGrid: table.TableGrid.map((width) => ({ w: twips.write(width, this), type: 'gridCol' })),
      tblPr: {
        ...(style !== undefined && style !== null && style !== '' && { tblStyle: style }),
        tblLook: lookNode.write(table.TableLook, this),
        ...(tableProperties.write(table.Pr, this) as object),
        ...(!table.Inline && { tblpPr: this.placeOfTable(table) }),
      },
      content: table.Content.map((row) => this.writeRow(row, maps)),
      ...(table.TableGridChange && { tblGridChange: table.TableGridChange.map((width) => twips.write(width, this)) }),
      // What else is tracked stands in the rows, the cells and their formatting.
      changes: [],
      type: 'table',
    };
  },
  /** Where a table stands that text flows around. */
  placeOfTable({ PositionH: h, PositionV: v, Distance }: CTable): JsonObject {
    // isAlign tells how value is to be read: as an alignment if true, otherwise as a position. The
    // distances are copied, so the node does not share an object with the table.
    return {
      positionH: { relativeFrom: h.RelativeFrom, isAlign: h.Align, value: h.Value },
      positionV: { relativeFrom: v.RelativeFrom, isAlign: v.Align, value: v.Value },
      distance: { ...Distance },
    };
  },

  SerTableRow(
    row: CTableRow,
    fields: readonly CComplexField[] = [],
    comments: Marks = new Map(),
    bookmarks: Marks = new Map(),
  ): JsonObject {
    return this.writeRow(row, this.mapsOf([], fields, comments, bookmarks));
  },
  writeRow(row: CTableRow, maps: ContentMaps): JsonObject {
    // Unlike paragraphs and runs, a row has its review keys in the node even when its type is 0.
    return {
      content: row.Content.map((cell) => this.SerTableCell(cell, maps)),
      reviewInfo: reviewInfo.write(row.GetReviewInfo(), this),
      reviewType: reviewTypes.write(row.GetReviewType(), this),
      trPr: rowProperties.write(row.Pr, this),
      ...writeAround(row, maps.controls, this),
      type: 'tblRow',
    };
  },
  SerTableCell(cell: CTableCell, maps: ContentMaps): JsonObject {
    // The maps of the table go on into the cell, since a field or a comment may begin in one cell
    // and end in another.
    return {
      tcPr: cellProperties.write(cell.Pr, this),
      content: this.SerDocContent(cell.Content, maps),
      ...writeAround(cell, maps.controls, this),
      type: 'tblCell',
    };
  },

  SerDrawingTable(table: CTable): JsonObject {
    // The grid lists the places of each row, including those that a merged cell covers. Its rows
    // are matched to the rows of the table by index, and a row without an entry is written with no
    // cells.
    const { Rows } = GenerateTableWriteGrid(table);
    return {
      bPresentation: table.bPresentation,
      tblGrid: table.TableGrid.map((width) => ({ w: emu.write(width, this), type: 'gridCol' })),
      tblPr: this.SerDrawingTablePr(table),
      content: table.Content.map((row, index) => this.SerDrawingTableRow(row, Rows[index]?.Cells ?? [])),
      type: 'table',
    };
  },
  SerDrawingTablePr(table: CTable): JsonObject {
    const { TableStyle, TableLook, Pr } = table;
    const style = TableStyle && tableStyleId.write(TableStyle, this);
    const fill = Pr.Shd?.Unifill;
    // The flags of the look stand directly among the properties here, not under tblLook as in a
    // document.
    return {
      ...(TableLook && (lookNode.write(TableLook, this) as object)),
      ...(typeof style === 'string' && style !== '' && { tblStyle: style }),
      ...(fill && { fill: fillNode.write(fill, this) }),
    };
  },
  SerDrawingTableRow(row: CTableRow, places: readonly GridPlace[]): JsonObject {
    // The row itself gives only its height. Its cells come from the places, as row.Content has no
    // entries for places that another cell covers sideways.
    return {
      content: places.map((place) => this.SerDrawingTableCell(place)),
      h: emu.write(GetTableRowHeight(row), this),
      type: 'tblRow',
    };
  },
  SerDrawingTableCell(place: GridPlace): JsonObject {
    const vMerge = place.vMerge ? { vMerge: true } : {};
    // A place without a cell still needs a node, or the cells after it would move to other
    // columns. It keeps vMerge if it also lies under a cell from a row above.
    if (!place.Cell) return { ...vMerge, type: 'cellEmpty' };
    const { row_span: rowSpan = 1, grid_span: gridSpan = 1 } = place;
    // Spans of 1 are not written. For a cell of two rows by two columns the upper row gets rowSpan
    // 2 and gridSpan 2, then cellEmpty; the lower row gets gridSpan 2 with vMerge, then cellEmpty
    // with vMerge. The height thus stands only at the top place.
    return {
      ...(rowSpan > 1 && !place.vMerge && { rowSpan }),
      ...(gridSpan > 1 && { gridSpan }),
      ...vMerge,
      tcPr: drawingCellProperties.write(place.Cell.Pr, this),
      content: this.SerDocContent(place.Cell.Content),
      type: 'tblCell',
    };
  },

  SerTableMarkup({
    Cols,
    CurCol,
    CurRow,
    Internal,
    Margins,
    Rows,
    TransformX,
    TransformY,
    X,
  }: CTableMarkup): JsonObject {
    const { CellIndex: cellIndex, PageNum: pageNum, RowIndex: rowIndex } = Internal;
    // Lists and their entries are copied one level deep, so later changes of the markup do not
    // reach the node.
    return {
      cols: [...Cols],
      curCol: CurCol,
      curRow: CurRow,
      internal: { cellIndex, pageNum, rowIndex },
      margins: Margins.map((margin) => ({ ...margin })),
      rows: Rows.map((row) => ({ ...row })),
      transformX: TransformX,
      transformY: TransformY,
      x: X,
    };
  },
});
