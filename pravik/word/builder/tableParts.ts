/*
 * Holds the table, row and cell methods that work alike in text documents and on slides, and the
 * helpers they share. Structural commands follow one pattern: set the current cell or select
 * cells, run the table's own command inside `keepNamesIn`, then clear the selection. Row methods
 * first go through `cellsWithText`, so that they reach the text of merged cells. This module does
 * not know the concrete table wrapper; it asks `published.wrapTable`, which another module fills
 * in.
 */
import { c_oKweShd } from '../../common/base/codes/textFormatting.ts';
import { argument, called, flag, whole, wrapped } from '../../common/builder/arguments.ts';
import {
  colorOfFill,
  colorOfPlain,
  colorOrNone,
  type GivenColor,
  givenColor,
  isInRange,
  private_createUnifill,
} from '../../common/builder/color.ts';
import { methodFor, type Wrapper } from '../../common/builder/wrapper.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import { CreateNoFillUniFill, CreateSolidFillRGB } from '../../common/format/fills/createFill.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import { CTableLook } from '../../common/formatting/table/CTableLook.ts';
import { keepNamesIn } from '../fields/formulas/keepCellNames.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';
import {
  ApiDocumentContent,
  ApiTableCell,
  ApiTableRow,
  type BlockElement,
  blockElements,
  insertBlock,
} from './frame.ts';
import { formatParagraph, searchArguments, searchParagraph } from './paragraph.ts';
import type { ApiRange } from './range.ts';
import { ApiTextPr } from './textPr.ts';
import { isOnSlides } from './values.ts';

export const searchAll = (paragraphs: readonly Paragraph[], sought: string, isMatchCase: boolean): ApiRange[] =>
  paragraphs.flatMap((one) => searchParagraph(one, sought, isMatchCase));
/**
 * Answers true even for an empty list, so callers that care about having found something must
 * check for themselves, as the row's `SetTextPr` does.
 */
export const formatAll = (paragraphs: readonly Paragraph[], { TextPr }: ApiTextPr): true => {
  for (const one of paragraphs) formatParagraph(one, TextPr);
  return true;
};

export const givenText = wrapped([ApiTextPr]);

/** Merges cells of a table; the merged one takes the texts of all. */
function mergeCells(table: CTable, cells: readonly CTableCell[]): ApiTableCell | null {
  // Refused before the selection changes: fewer than two cells, or any cell of another table.
  if (cells.length < 2 || cells.some((cell) => cell.GetTable() !== table)) return null;
  table.ensureGrid();
  const places = cells.map((cell) => ({ Cell: cell.GetIndex(), Row: cell.GetRowIndex() }));
  // Scripts may name the cells in any order, but the selection gets them row by row: (1,0), (0,1),
  // (0,0) becomes (0,0), (0,1), (1,0).
  places.sort((one, other) => one.Row - other.Row || one.Cell - other.Cell);
  table.selectGivenCells(places);
  const isMerged = keepNamesIn(table, () => table.MergeTableCells());
  // Read before the selection is cleared; after the merge the current cell is the one that was
  // merged.
  const merged = table.CurCell;
  table.RemoveSelection();
  return isMerged && merged ? new ApiTableCell(merged) : null;
}

/** The cell at which a command works: a given one of the table, or the one at its end. */
export function startAt(table: CTable, given: ApiTableCell | null, last: CTableCell | undefined): CTableCell | null {
  // A missing cell and one from another table are treated alike: both fall back to `last`.
  const cell = given?.Cell.GetTable() === table ? given.Cell : last;
  table.RemoveSelection();
  // Happens when there is no fallback either, as in a table without rows. The old selection is
  // gone by then.
  if (!cell) return null;
  table.ensureGrid();
  table.Set_CurCell(cell);
  return cell;
}

/** Before a script changes the look or place of a table that stands in the document. */
export function trackTableFormat(table: CTable): void {
  // A table that a script has built but not placed has no earlier look worth tracking.
  if (table.IsUseInDocument()) table.private_AddPrChange();
}

/** The table of a text document and that of a slide have wrappers of their own. */
export const published: { wrapTable(table: CTable): Wrapper | null } = { wrapTable: () => null };

/**
 * All that the shared methods need of a wrapper, so those for documents and for slides can both
 * use them.
 */
interface TableHolder extends Wrapper {
  readonly Table: CTable;
}
const method = methodFor<TableHolder>();
const cellOrNone = wrapped([ApiTableCell], null);

/** What tables do in documents as on slides. */
export const tableMethods = {
  GetRowsCount: method([], ({ Table }) => Table.GetRowsCount()),
  GetRow: method([whole()], ({ Table }, index) => {
    const row = Table.GetRow(index);
    return row && new ApiTableRow(row);
  }),
  GetCell: method([whole(), whole()], ({ Table }, row, column) => {
    const cell = Table.GetRow(row)?.GetCell(column);
    return cell ? new ApiTableCell(cell) : null;
  }),
  MergeCells: method(
    [
      argument('ApiTableCell[]', (cells) =>
        Array.isArray(cells) && cells.every((one) => one instanceof ApiTableCell)
          ? (cells as ApiTableCell[])
          : undefined,
      ),
    ],
    ({ Table }, cells) =>
      mergeCells(
        Table,
        cells.map(({ Cell }) => Cell),
      ),
  ),
  SetTableLook: method(
    [
      called('isFirstColumn', flag(false)),
      called('isFirstRow', flag(false)),
      called('isLastColumn', flag(false)),
      called('isLastRow', flag(false)),
      called('hasRowBands', flag(false)),
      called('hasColumnBands', flag(false)),
    ],
    ({ Table }, ...flags) => {
      trackTableFormat(Table);
      // The flags are passed on by position, so the argument list above must keep the order of the
      // `CTableLook` constructor.
      Table.Set_TableLook(new CTableLook(...flags));
      return true;
    },
  ),
  AddRow: method([cellOrNone, flag(false)], ({ Table }, given, isBefore) => {
    // `isBefore` counts only together with a cell of this table. Without one the row is added
    // behind the last, even if the flag is set.
    const isOwn = given?.Cell.GetTable() === Table;
    if (!startAt(Table, given, Table.Content.at(-1)?.Content[0])) return null;
    // The rows from before the command; the new one is recognised as the row missing from this
    // set, since its index cannot be foretold.
    const old = new Set(Table.Content);
    keepNamesIn(Table, () => Table.AddTableRow(isOwn && isBefore));
    Table.RemoveSelection();
    // It comes behind all rows of a merged cell.
    const added = Table.Content.find((one) => !old.has(one));
    return added ? new ApiTableRow(added) : null;
  }),
  AddColumn: method([cellOrNone, flag(false)], ({ Table }, given, isBefore) => {
    const isOwn = given?.Cell.GetTable() === Table;
    // Without a cell of its own the command starts at the last cell of the first row, so the
    // column comes at the right end.
    if (!startAt(Table, given, Table.Content[0]?.Content.at(-1))) return false;
    keepNamesIn(Table, () => Table.AddTableColumn(isOwn && isBefore));
    Table.RemoveSelection();
    return true;
  }),
};

// Rows

/** The cells with the text of a row: a merged cell has it in its first row. */
const cellsWithText = ({ Row }: ApiTableRow): CTableCell[] => {
  const owner = Row.GetTable();
  if (!owner) return [];
  const { Index } = Row;
  return Row.Content.map((cell) => {
    // Cells are matched by grid column and not by index, because rows with wide cells number their
    // cells differently.
    const start = Row.GetCellInfo(cell.Index)?.StartGridCol ?? 0;
    // Counts the rows of the vertical merge upwards, this one included, so 1 means that the cell
    // is not continued from above.
    const count = owner.Internal_GetVertMergeCountUp(Index, start, cell.GetGridSpan());
    // For row 3 and a count of 3 the text is in row 3 - 3 + 1 = 1. If no cell begins at that
    // column there, the row's own cell is used.
    return (count > 1 && owner.GetCellByStartGridCol(Index - count + 1, start)) || cell;
  });
};

const row = methodFor<ApiTableRow>();
export const rowMethods = {
  GetParentTable: row([], ({ Row }) => {
    const owner = Row.GetTable();
    return owner && published.wrapTable(owner);
  }),
  GetIndex: row([], ({ Row }) => Row.GetIndex()),
  GetCellsCount: row([], ({ Row }) => Row.GetCellsCount()),
  GetCell: row([whole()], ({ Row }, index) => {
    const cell = Row.GetCell(index);
    return cell && new ApiTableCell(cell);
  }),
  MergeCells: row([], (own) => {
    const owner = own.Row.GetTable();
    // The cells may lie in rows above this one, where a vertical merge begins.
    return owner && mergeCells(owner, cellsWithText(own));
  }),
  Clear: row([], (own) => {
    const owner = own.Row.GetTable();
    const cells = cellsWithText(own);
    // Where changes are tracked, the texts stay until somebody decides about them.
    if (owner?.LogicDocument?.IsTrackRevisions()) owner.removeTexts(cells);
    else for (const cell of cells) cell.GetContent().ClearContent();
    // A row outside a table has no cells to clear, and the answer is false.
    return owner !== null;
  }),
  SetTextPr: row(
    [givenText],
    (own, textPr) => {
      const cells = cellsWithText(own);
      formatAll(
        cells.flatMap((cell) => cell.GetContent().GetAllParagraphs({ All: true })),
        textPr,
      );
      return cells.length > 0;
    },
    { refused: false },
  ),
  Search: row(
    searchArguments,
    (own, ...sought) =>
      searchAll(
        cellsWithText(own).flatMap((cell) => cell.GetContent().GetAllParagraphs({ All: true })),
        ...sought,
      ),
    { refused: [] },
  ),
};

// Cells

const fillOfColor = ({ theme, r, g, b }: GivenColor): CUniFill =>
  theme ? private_createUnifill(theme) : CreateSolidFillRGB(r, g, b);

function setBackground(cell: CTableCell, given: GivenColor): boolean {
  // Checked before the cell is touched, so a colour out of range changes nothing.
  if (!isInRange(given)) return false;
  // Slides keep a colour as a `Unifill`, documents as a plain `Fill` with an optional `ThemeFill`.
  // With `flag` set the cell gets no background: on slides through an empty fill, in documents
  // through the shading value `Nil`.
  if (isOnSlides())
    cell.Set_Shd({ Value: c_oKweShd.Clear, Unifill: given.flag ? CreateNoFillUniFill() : fillOfColor(given) });
  else
    cell.Set_Shd({
      Value: given.flag ? c_oKweShd.Nil : c_oKweShd.Clear,
      Fill: new CDocumentColor(given.r, given.g, given.b, given.isAuto),
      ThemeFill: given.theme && private_createUnifill(given.theme),
    });
  return true;
}

const cell = methodFor<ApiTableCell>();
export const cellMethods = {
  GetContent: cell([], ({ Cell }) => new ApiDocumentContent(Cell.GetContent())),
  GetIndex: cell([], ({ Cell }) => Cell.GetIndex()),
  GetParentRow: cell([], ({ Cell }) => {
    const owner = Cell.GetRow();
    return owner && new ApiTableRow(owner);
  }),
  GetParentTable: cell([], ({ Cell }) => {
    const owner = Cell.GetTable();
    return owner && published.wrapTable(owner);
  }),
  Search: cell(
    searchArguments,
    ({ Cell }, ...sought) => searchAll(Cell.GetContent().GetAllParagraphs({ All: true }), ...sought),
    { refused: [] },
  ),
  SetTextPr: cell(
    [givenText],
    ({ Cell }, textPr) => formatAll(Cell.GetContent().GetAllParagraphs({ All: true }), textPr),
    { refused: false },
  ),
  AddElement: cell(
    [whole(), wrapped<BlockElement>(blockElements)],
    ({ Cell }, position, element) => insertBlock(Cell.GetContent(), element, position),
    { refused: false },
  ),
  SetBackgroundColor: cell(colorOrNone, ({ Cell }, ...given) => setBackground(Cell, givenColor(...given))),
  GetBackgroundColor: cell([], ({ Cell }) => {
    const shading = Cell.Get_Shd();
    // Looks in the places where `setBackground` writes: first the fill of a slide or the theme
    // fill, then the plain colour if those give none.
    return !shading || shading.IsNil()
      ? null
      : (colorOfFill(shading.Unifill ?? shading.ThemeFill) ?? colorOfPlain(shading.Fill));
  }),
  SetColumnBackgroundColor: cell(colorOrNone, ({ Cell }, ...given) => {
    const owner = Cell.GetTable();
    // The column is looked up through the grid, which therefore has to be up to date.
    owner?.ensureGrid();
    const column = owner?.GetColumn(Cell.GetIndex(), Cell.GetRowIndex()) ?? [];
    // `map` runs to the end before `every` looks at the results, so no cell is skipped after a
    // refusal. The length is tested apart because `every` is true for an empty list, which would
    // report success without a column.
    return column.length > 0 && column.map((one) => setBackground(one, givenColor(...given))).every(Boolean);
  }),
};
