/*
 * Carries tables between the binary stream and `CTable`, in steps that let long tables pause.
 * Writing goes through properties, grid and rows, and hands the flow of each cell to the caller.
 * Reading first goes over the items of the table and only notes where the rows stand, then reads
 * row by row: the cells first, their texts after that. The helpers in `readTable` share the
 * stream, the marks that wait for a text and the list of noted texts. At the end the grid is
 * completed before the rows are joined, and merges are corrected last.
 */
import { c_oSerRevision } from '../../common/base/codes/binary/documentBinary.ts';
import {
  c_oSerDocTableType as D,
  c_oSerProp_tblPrType as T,
} from '../../common/base/codes/binary/documentProperties.ts';
import { reviewtype_Common, tblwidth_Mm } from '../../common/base/codes/textFormatting.ts';
import {
  closeItem,
  eachItem,
  type Framing,
  type ItemHandler,
  items,
  properties,
} from '../../common/base/memory/itemFraming.ts';
import { keepItem } from '../../common/base/records/keptItems.ts';
import type { Steps } from '../../common/base/steps.ts';
import { g_dKoef_mm_to_twips, g_dKoef_twips_to_mm } from '../../common/base/units.ts';
import type { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import { CTablePr } from '../../common/formatting/table/CTablePr.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import { CellControl } from '../controls/CellControl.ts';
import type { ControlAround } from '../controls/ControlAround.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { CTable } from '../table/CTable.ts';
import { CTableRow } from '../table/CTableRow.ts';
import { CTableCell } from '../table/cell/CTableCell.ts';
import { type ItemInput, type ItemOutput, withinUnlessEmpty } from './ItemList.ts';
import { readReview, reviewLevels, reviewWithin, writeReview } from './reviewItems.ts';
import { partsOf, readControlAround, settingsOf, writeKept, writeSurrounded } from './surroundings.ts';
import { cellItems, rowItems, rowReviews, rowTableItems, tableItems } from './tableItems.ts';
import { lookOf, lookWord, readPlace, writePlace } from './tablePlaceItems.ts';

/** A table that has only its first rows yet. */
export interface OpenTable {
  readonly table: CTable;
  /** The columns that its file names. */
  readonly grid: readonly number[];
}

/** Reads the text of cells, and the marks that stand between them: the text that is read next takes those. */
export interface CellTextReader {
  /** The outermost table that is being read. */
  openTable: OpenTable | null;
  /**
   * The stream must stand at the start of the text. The blocks are returned, and the caller puts
   * them into the owner.
   */
  readInSteps(
    length: number,
    owner: CDocumentContentBase,
    marks?: readonly CParagraphContentBase[],
  ): Steps<CDocumentContentElementBase[]>;
  /**
   * Returns the marks without placing them, as the text that takes them may not have been reached
   * yet.
   */
  readMarks(length: number): CParagraphContentBase[];
}

/**
 * Goes over the same bytes twice: first for what belongs into `CTablePr`, then, from `start`
 * again, for style, look and place, which are set on the table itself.
 */
function readProperties(input: ItemInput, length: number, table: CTable): void {
  const { stream, result } = input;
  const start = stream.cur;
  table.SetPr(tableItems.read(input, length, new CTablePr()));
  stream.Seek2(start);
  items.read(stream, length, (item, size) => {
    // A style that has no counterpart in the result becomes null.
    if (item === T.Style) table.Set_TableStyle(result.styleId(stream.GetString2LE(size)) ?? null);
    else if (item === T.Look) table.Set_TableLook(lookOf(stream.GetLong()));
    else if (item === T.tblpPr2) {
      const { PositionH: h, PositionV: v, Distance: distance } = readPlace(input, size);
      // The item for the place is what makes a table float; `writeTable` writes it only for tables
      // that are not inline.
      table.Set_Inline(false);
      table.Set_PositionH(h.RelativeFrom, h.Align, h.Value);
      table.Set_PositionV(v.RelativeFrom, v.Align, v.Value);
      table.Set_Distance(distance.L, distance.T, distance.R, distance.B);
    }
  });
}

/** Writes a table, row by row; the flows of its cells are written by `writeFlow`. */
export function* writeTable(out: ItemOutput, table: CTable, writeFlow: (content: CDocumentContentBase) => void): Steps {
  const { memory, params } = out;
  // The framing is a parameter because levels differ: the grid is opened with `items`, while the
  // widths in it and its change use `properties`. The reader has to change framing at the same
  // levels.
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
    const writeGrid = (grid: readonly number[]): void => {
      // Millimetres become whole twips, so 20 mm is written as 1134.
      for (const width of grid) properties.long(memory, D.tblGrid_ItemTwips, Math.round(width * g_dKoef_mm_to_twips));
    };
    writeGrid(table.TableGrid);
    const { TableGridChange: before } = table;
    if (!before) return;
    within(properties, D.tblGridChange, () => {
      // No review information is stored for the earlier grid, so its record goes without any.
      writeReview(out, undefined);
      within(items, c_oSerRevision.tblGridChange, () => writeGrid(before));
    });
  });
  const writeCell = (cell: CTableCell): void =>
    within(items, D.Cell, () => {
      withinUnlessEmpty(out, items, D.Cell_Pr, () => cellItems.write(out, cell.Pr));
      within(items, D.Cell_Content, () => writeFlow(cell.Content));
      // Gives back the items that `readCell` put aside for this cell.
      writeKept(memory, cell);
    });
  const writeRow = (row: CTableRow): void =>
    within(items, D.Row, () => {
      const { TableException } = row.Pr;
      if (TableException) within(items, D.Row_TablePr, () => rowTableItems.write(out, TableException));
      withinUnlessEmpty(out, items, D.Row_Pr, () => {
        rowItems.write(out, row.Pr);
        const type = row.GetReviewType();
        if (type === reviewtype_Common) return;
        // A copy, since setting the type would otherwise change the information that the row
        // holds.
        const info = row.GetReviewInfo().Copy();
        info.setType(type);
        // A row can be inserted and then deleted. Each level gets its own item, and
        // `readRowProperties` joins them again.
        for (const level of reviewLevels(info, rowReviews))
          within(properties, level.item, () => writeReview(out, level.info));
      });
      within(items, D.Row_Content, () => writeSurrounded(out, D.Sdt, row.Content, writeCell));
      writeKept(memory, row);
    });
  // Opened and closed by hand, since a `yield` cannot stand in the callback of `within`.
  const rows = items.open(memory, D.Content);
  for (const part of partsOf(table.Content)) {
    writeSurrounded(out, D.Sdt, part, writeRow);
    yield;
  }
  closeItem(memory, rows);
  writeKept(memory, table);
}

/**
 * Reads a table, row by row. Rows without cells are left out; so is a table without rows. Marks that stood before it go into its
 * first cell.
 */
export function* readTable(
  input: ItemInput,
  length: number,
  owner: CDocumentContentBase,
  text: CellTextReader,
  before: readonly CParagraphContentBase[],
): Steps<CTable | null> {
  const { stream } = input;
  const table = new CTable(null, owner);
  const grid: number[] = [];
  // A list of its own, because marks are pushed onto it and the one from the caller must stay as
  // it is.
  let marks = [...before];
  // Copies the bytes at the current place and leaves the stream where it is.
  const keep = (of: object, item: number, size: number): void =>
    keepItem(of, item, stream.data.slice(stream.cur, stream.cur + size));
  const readList = (size: number, of: object, read: ItemHandler): void =>
    items.read(stream, size, read, (item, inner) => keep(of, item, inner));
  /** Marks behind the last cell go into the text before them. */
  const placeMarks = (cell: CTableCell | undefined): void => {
    // Takes the last paragraph of the last block, so the content of the cell must be in place
    // before.
    if (marks.length) cell?.Content.Content.at(-1)?.GetLastParagraph()?.takeRead(marks);
    marks = [];
  };

  const readControl = (
    size: number,
    around: readonly ControlAround[],
    read: (length: number, around: readonly ControlAround[]) => void,
  ): void => {
    const { control, content } = readControlAround(stream, size);
    // A control without content is passed over, and so are its settings.
    if (!content) return;
    stream.Seek2(content.start);
    // The innermost control comes last; `readCells` relies on that when it takes `all.at(-1)`.
    read(content.length, [...around, control]);
  };

  /** The texts of the row that was read last, with the marks before them: each can be as long as a document. */
  let texts: { cell: CTableCell; start: number; length: number; before: CParagraphContentBase[] }[] = [];

  const readCell = (size: number, cell: CTableCell): void =>
    readList(size, cell, (item, length) => {
      if (item === D.Cell_Pr) cell.Set_Pr(cellItems.read(input, length, cell.Pr.Copy()));
      else if (item === D.Cell_Content) {
        // Only the place of the text is noted. This handler is an ordinary callback and cannot
        // pause, whereas `readTexts` can.
        texts.push({ cell, start: stream.cur, length, before: marks });
        // A new list instead of an emptied one, as the noted text now holds the old one.
        marks = [];
      }
    });

  function* readTexts(): Steps {
    const read = texts;
    texts = [];
    for (const { cell, start, length, before } of read) {
      // The stream has moved on since the text was noted, so each one is looked up again.
      stream.Seek2(start);
      const blocks = yield* text.readInSteps(length, cell.Content, before);
      // Cells without blocks are left for `readRow`, which treats them together with cells that
      // had no text item.
      if (blocks.length) cell.Content.TakeContent(blocks);
    }
  }

  const answerFor = (control: ControlAround, first: CTableCell | undefined): void => {
    // Must run after the content was read: the control needs its first cell, and one that
    // surrounds no cell gets no `CellControl`.
    if (first) control.control = new CellControl(first, control, settingsOf(control, input));
  };

  const readCells = (size: number, row: CTableRow, around: readonly ControlAround[]): void =>
    items.read(stream, size, (item, inner) => {
      if (item === D.Cell) {
        const cell = row.Add_Cell(row.Content.length, row, new CTableCell(row, undefined, false), false);
        // Holds only the controls within the row. Those around whole rows are in `row.controls`,
        // which is why `readRow` starts the cells with an empty list.
        cell.controls = around;
        readCell(inner, cell);
      } else if (item === D.Sdt)
        readControl(inner, around, (content, all) => {
          // The count before reading is the index of the first cell that the control adds. With
          // two cells already there it is `row.Content[2]`, or undefined if none came.
          const before = row.Content.length;
          readCells(content, row, all);
          answerFor(all.at(-1)!, row.Content[before]);
        });
      else if (item === D.Marks) marks.push(...text.readMarks(inner));
    });

  const readRowProperties = (size: number, row: CTableRow): void => {
    const start = stream.cur;
    row.Set_Pr(rowItems.read(input, size, row.Pr));
    // A second pass over the same bytes, for the reviews that `rowItems` does not put into the
    // properties.
    stream.Seek2(start);
    let info: ReviewInfo | undefined;
    properties.read(stream, size, (item, inner) => {
      if (item === rowReviews.Ins || item === rowReviews.Del)
        info = reviewWithin(info, readReview(input, inner), rowReviews, item);
    });
    // Rows without an insertion or a deletion keep the review type they were made with.
    if (info) row.SetReviewTypeWithInfo(info.getType(), info);
  };

  function* readRow(size: number, around: readonly ControlAround[]): Steps {
    const row = new CTableRow(table);
    row.controls = around;
    readList(size, row, (item, inner) => {
      if (item === D.Row_Pr) readRowProperties(inner, row);
      else if (item === D.Row_TablePr) {
        // Starts from what the row has by now, and `readRowProperties` does too, so the two items
        // may come in either order.
        const pr = row.Pr.Copy(true);
        pr.TableException = rowTableItems.read(input, inner, new CTablePr());
        row.Set_Pr(pr);
      } else if (item === D.Row_Content) readCells(inner, row, []);
      else keep(row, item, inner);
    });
    // The order matters: texts first, then content for the empty cells, and only then the marks,
    // which look for a last paragraph.
    yield* readTexts();
    for (const { Content: content } of row.Content) if (!content.Content.length) content.TakeContent([]);
    placeMarks(row.Content.at(-1));
    // The row joins the table only once its cells are complete, and only if it has any.
    if (row.Content.length) table.Content.push(row);
  }

  function* readRows(size: number, around: readonly ControlAround[]): Steps {
    // Loops over the items instead of passing a callback, so that it can pause between rows and
    // within them.
    for (const { item, size: inner } of eachItem(stream, size)) {
      if (item === D.Row) yield* readRow(inner, around);
      else if (item === D.Sdt) {
        const { control, content } = readControlAround(stream, inner);
        if (!content) continue;
        stream.Seek2(content.start);
        // As with cells, the index of the first row that the control adds; the first cell of that
        // row answers for it.
        const before = table.Content.length;
        yield* readRows(content.length, [...around, control]);
        answerFor(control, table.Content[before]?.Content[0]);
      } else if (item === D.Marks) marks.push(...text.readMarks(inner));
      yield;
    }
  }

  const readGrid = (size: number, into: number[]): void =>
    properties.read(stream, size, (part, inner) => {
      // Widths come in two forms: whole twips, which are converted, or doubles, which are taken as
      // they are.
      if (part === D.tblGrid_ItemTwips) into.push(stream.GetLong() * g_dKoef_twips_to_mm);
      else if (part === D.tblGrid_Item) into.push(stream.GetDoubleLE());
      else if (part === D.tblGridChange)
        readReview(input, inner, (kind, payload) => {
          // The table gets a new list, and the same list is filled by the nested call.
          if (kind === c_oSerRevision.tblGridChange) readGrid(payload, (table.TableGridChange = []));
        });
    });

  // Rows are read after this pass, so properties and grid are known first, whatever their order in
  // the file. Without a content item the length stays 0, no row is read and the result is null.
  let rows = { start: stream.cur, length: 0 };
  readList(length, table, (item, size) => {
    if (item === D.tblPr) readProperties(input, size, table);
    else if (item === D.tblGrid) readGrid(size, grid);
    else if (item === D.Content) rows = { start: stream.cur, length: size };
  });
  stream.Seek2(rows.start);
  const { openTable: outer } = text;
  // Only the outermost table enters itself; a table in a cell finds the entry taken. Restoring
  // `outer` afterwards clears it only for the outermost one.
  text.openTable ??= { table, grid };
  yield* readRows(rows.length, []);
  text.openTable = outer;
  if (table.Content.length === 0) return null;
  // Marks behind the last row have no later text in this table, so its last cell takes them.
  placeMarks(table.Content.at(-1)!.Content.at(-1));
  // Comes before `joinRows`, which counts the columns of the finished grid.
  table.SetTableGrid(completeGrid(table, grid));
  joinRows(table);
  const cells = table.Content.flatMap((row) => row.Content);
  // Corrections run only if a cell has such a merge, and after the rows were indexed anew.
  if (cells.some(({ Pr }) => Pr.HMerge !== undefined)) table.CorrectHMerge();
  if (cells.some(({ Pr }) => Pr.VMerge !== undefined)) table.CorrectVMerge();
  return table;
}

/** Makes one table of the rows that are there, on a grid that holds them. */
export function joinRows(table: CTable): void {
  table.Rows = table.Content.length;
  table.Cols = table.TableGrid.length;
  table.Internal_ReIndexing();
  // Cells that somebody asked for before stood in what was the last row then.
  table.Recalc_CompiledPr2();
  // There must be a row, and the first one must have a cell. `readTable` sees to that by leaving
  // out empty rows and returning null for an empty table.
  table.CurCell = table.Content[0]!.Content[0]!;
}

/**
 * In millimetres, as the grid is: the width of a missing column when its cell names none in that
 * unit.
 */
const usualColumn = 20;

/** Files may leave out the grid, or columns of it: the cells then tell how wide they are. */
export function completeGrid(table: CTable, grid: readonly number[]): number[] {
  const complete = [...grid];
  for (const row of table.Content) {
    // Columns skipped before the first cell count too. With an empty grid, two skipped columns and
    // a cell of 15 mm, all three columns become 15.
    let column = row.Pr.GridBefore ?? 0;
    for (const cell of row.Content) {
      const span = cell.Pr.GridSpan ?? 1;
      const { TableCellW } = cell.Pr;
      const width = TableCellW?.Type === tblwidth_Mm ? TableCellW.W / span : usualColumn;
      // Only missing columns are filled, so the grid of the file and earlier rows win. With the
      // grid [30], a cell of one column and then one of 40 mm over two give [30, 20, 20].
      for (let index = complete.length; index < column + span; index++) complete[index] = width;
      column += span;
    }
  }
  return complete;
}
