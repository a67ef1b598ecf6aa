import {
  c_oKweHAnchor,
  c_oKweShd,
  c_oKweTableSelectionType,
  c_oKweXAlign,
} from '../../common/base/codes/textFormatting.ts';
import { anything, argument, flag, whole, wrapped } from '../../common/builder/arguments.ts';
import {
  colorArguments,
  colorOfFill,
  colorOfPlain,
  type GivenColor,
  givenColor,
  isInRange,
  private_createUnifill,
} from '../../common/builder/color.ts';
import { addWrapperMethods, methodFor } from '../../common/builder/wrapper.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CDocumentColor } from '../properties/CDocumentColor.ts';
import { CTable } from '../table/CTable.ts';
import type { CTableCell } from '../table/CTableCell.ts';
import { CTableLook } from '../table/CTableLook.ts';
import { commentArguments, commentOn } from './comments.ts';
import {
  ApiDocumentContent,
  ApiStyle,
  ApiTable,
  ApiTableCell,
  ApiTableRow,
  type BlockElement,
  blockElements,
  insertBlock,
  private_GetLogicDocument,
} from './frame.ts';
import {
  formatParagraph,
  parentControl,
  removeBlock,
  replaceBlock,
  searchArguments,
  searchParagraph,
  wrapInControl,
} from './paragraph.ts';
import type { ApiRange } from './range.ts';
import { selectAllOf, selectForPerson } from './range.ts';
import { ApiTablePr } from './tablePr.ts';
import { ApiTextPr } from './textPr.ts';
import { alignments } from './values.ts';

const searchAll = (paragraphs: readonly Paragraph[], sought: string, isMatchCase: boolean): ApiRange[] =>
  paragraphs.flatMap((one) => searchParagraph(one, sought, isMatchCase));
const formatAll = (paragraphs: readonly Paragraph[], { TextPr }: ApiTextPr): true => {
  for (const one of paragraphs) formatParagraph(one, TextPr);
  return true;
};

const givenText = wrapped([ApiTextPr]);

/** Merges cells of a table; the merged one takes the texts of all. */
function mergeCells(table: CTable, cells: readonly CTableCell[]): ApiTableCell | null {
  if (cells.length < 2 || cells.some((cell) => cell.GetTable() !== table)) return null;
  table.ensureGrid();
  const places = cells.map((cell) => ({ Cell: cell.GetIndex(), Row: cell.GetRowIndex() }));
  places.sort((one, other) => one.Row - other.Row || one.Cell - other.Cell);
  table.selectGivenCells(places);
  const isMerged = table.MergeTableCells();
  const merged = table.CurCell;
  table.RemoveSelection();
  return isMerged && merged ? new ApiTableCell(merged) : null;
}

/** The cell at which a command works: a given one of the table, or the one at its end. */
function startAt(table: CTable, given: ApiTableCell | null, last: CTableCell | undefined): CTableCell | null {
  const cell = given?.Cell.GetTable() === table ? given.Cell : last;
  table.RemoveSelection();
  if (!cell) return null;
  table.ensureGrid();
  table.Set_CurCell(cell);
  return cell;
}

const table = methodFor<ApiTable>();
const cellOrNone = wrapped([ApiTableCell], null);

addWrapperMethods('ApiTable', ApiTable, 'table', {
  GetInternalId: table([], ({ Table }) => Table.Id),
  GetRowsCount: table([], ({ Table }) => Table.GetRowsCount()),
  GetRow: table([whole()], ({ Table }, index) => {
    const row = Table.GetRow(index);
    return row && new ApiTableRow(row);
  }),
  GetCell: table([whole(), whole()], ({ Table }, row, column) => {
    const cell = Table.GetRow(row)?.GetCell(column);
    return cell ? new ApiTableCell(cell) : null;
  }),
  GetTablePr: table([], ({ Table }) => new ApiTablePr(Table.Pr.Copy(), { set: (tablePr) => Table.SetPr(tablePr) })),
  SetStyle: table(
    [wrapped([ApiStyle])],
    ({ Table }, { Style }) => {
      Table.Set_TableStyle(Style.Id);
      return true;
    },
    { refused: false },
  ),
  MergeCells: table(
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
  SetTableLook: table(
    [flag(false), flag(false), flag(false), flag(false), flag(false), flag(false)],
    ({ Table }, ...flags) => {
      Table.Set_TableLook(new CTableLook(...flags));
      return true;
    },
  ),
  Split: table(
    [wrapped([ApiTableCell]), whole(undefined, undefined, 1), whole(undefined, undefined, 1)],
    (own, cell, rows, columns) => {
      const { Table } = own;
      if (rows < 1 || columns < 1 || cell.Cell.GetTable() !== Table) return null;
      startAt(Table, cell, undefined);
      Table.SelectTable(c_oKweTableSelectionType.Cell);
      const isSplit = Table.CanSplitTableCells() && Table.SplitTableCells(columns, rows);
      Table.RemoveSelection();
      return isSplit ? own : null;
    },
  ),
  AddRow: table([cellOrNone, flag(false)], ({ Table }, given, isBefore) => {
    const isOwn = given?.Cell.GetTable() === Table;
    const cell = startAt(Table, given, Table.Content.at(-1)?.Content[0]);
    if (!cell) return null;
    const index = cell.GetRowIndex() + (isOwn && isBefore ? 0 : 1);
    Table.AddTableRow(isOwn && isBefore);
    Table.RemoveSelection();
    const row = Table.GetRow(index);
    return row && new ApiTableRow(row);
  }),
  AddColumn: table([cellOrNone, flag(false)], ({ Table }, given, isBefore) => {
    const isOwn = given?.Cell.GetTable() === Table;
    if (!startAt(Table, given, Table.Content[0]?.Content.at(-1))) return false;
    Table.AddTableColumn(isOwn && isBefore);
    Table.RemoveSelection();
    return true;
  }),
  AddElement: table(
    [wrapped([ApiTableCell]), whole(), wrapped<BlockElement>(blockElements)],
    ({ Table }, { Cell }, position, element) =>
      Cell.GetTable() === Table && insertBlock(Cell.GetContent(), element, position),
    { refused: false },
  ),
  SetHAlign: table(
    [argument('string', (name) => (name === 'left' || name === 'center' || name === 'right' ? name : undefined))],
    ({ Table }, name) => {
      const places = { left: c_oKweXAlign.Left, center: c_oKweXAlign.Center, right: c_oKweXAlign.Right } as const;
      if (Table.IsInline()) Table.Set_TableAlign(alignments[name]);
      else Table.Set_PositionH(c_oKweHAnchor.Text, true, places[name]);
      return true;
    },
    { refused: false },
  ),
  GetParentContentControl: table([], ({ Table }) => parentControl(Table)),
  InsertInContentControl: table([anything()], (own, kind) => wrapInControl(own, kind === 1)),
  Search: table(
    searchArguments,
    ({ Table }, ...sought) => searchAll(Table.GetAllParagraphs({ All: true }), ...sought),
    {
      refused: [],
    },
  ),
  SetTextPr: table([givenText], ({ Table }, textPr) => formatAll(Table.GetAllParagraphs({ All: true }), textPr), {
    refused: false,
  }),
  ReplaceByElement: table(
    [wrapped<BlockElement>(blockElements)],
    ({ Table }, element) => replaceBlock(Table, element),
    { refused: false },
  ),
  AddComment: table(commentArguments, ({ Table }, ...said) =>
    Table.IsUseInDocument() ? commentOn(() => selectAllOf(Table, false), ...said) : null,
  ),
  Select: table([], ({ Table }) => Table.IsUseInDocument() && selectForPerson(Table)),
  Delete: table([], ({ Table }) => removeBlock(Table)),
});

// Rows

/** The cells with the text of a row: a merged cell has it in its first row. */
const cellsWithText = ({ Row }: ApiTableRow): CTableCell[] => {
  const owner = Row.GetTable();
  if (!owner) return [];
  const { Index } = Row;
  return Row.Content.map((cell) => {
    const start = Row.GetCellInfo(cell.Index)?.StartGridCol ?? 0;
    const count = owner.Internal_GetVertMergeCountUp(Index, start, cell.GetGridSpan());
    return (count > 1 && owner.GetCellByStartGridCol(Index - count + 1, start)) || cell;
  });
};

/** A table of a script stands in no text yet: it gets the width of the page's. */
export function createTable(columns: number, rows: number): ApiTable {
  const document = private_GetLogicDocument();
  const width = document.SectPr.GetContentFrameWidth() / columns;
  const made = new CTable(null, document, true, rows, columns, Array(columns).fill(width));
  const style = document.Styles?.GetStyleIdByName('Table Grid');
  if (style) made.Set_TableStyle(style);
  return new ApiTable(made);
}

const row = methodFor<ApiTableRow>();
addWrapperMethods('ApiTableRow', ApiTableRow, 'tableRow', {
  GetParentTable: row([], ({ Row }) => {
    const owner = Row.GetTable();
    return owner && new ApiTable(owner);
  }),
  GetIndex: row([], ({ Row }) => Row.GetIndex()),
  GetCellsCount: row([], ({ Row }) => Row.GetCellsCount()),
  GetCell: row([whole()], ({ Row }, index) => {
    const cell = Row.GetCell(index);
    return cell && new ApiTableCell(cell);
  }),
  MergeCells: row([], (own) => {
    const owner = own.Row.GetTable();
    return owner && mergeCells(owner, cellsWithText(own));
  }),
  Clear: row([], (own) => {
    for (const cell of cellsWithText(own)) cell.GetContent().ClearContent();
    return own.Row.GetTable() !== null;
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
});

// Cells

function setBackground(cell: CTableCell, given: GivenColor): boolean {
  if (!isInRange(given)) return false;
  cell.Set_Shd({
    Value: given.flag ? c_oKweShd.Nil : c_oKweShd.Clear,
    Fill: new CDocumentColor(given.r, given.g, given.b, given.isAuto),
    ThemeFill: given.theme && private_createUnifill(given.theme),
  });
  return true;
}

const cell = methodFor<ApiTableCell>();
addWrapperMethods('ApiTableCell', ApiTableCell, 'tableCell', {
  GetContent: cell([], ({ Cell }) => new ApiDocumentContent(Cell.GetContent())),
  GetIndex: cell([], ({ Cell }) => Cell.GetIndex()),
  GetParentRow: cell([], ({ Cell }) => {
    const owner = Cell.GetRow();
    return owner && new ApiTableRow(owner);
  }),
  GetParentTable: cell([], ({ Cell }) => {
    const owner = Cell.GetTable();
    return owner && new ApiTable(owner);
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
  SetBackgroundColor: cell(colorArguments, ({ Cell }, ...given) => setBackground(Cell, givenColor(...given))),
  GetBackgroundColor: cell([], ({ Cell }) => {
    const shading = Cell.Get_Shd();
    return !shading || shading.IsNil() ? null : (colorOfFill(shading.ThemeFill) ?? colorOfPlain(shading.Fill));
  }),
  SetColumnBackgroundColor: cell(colorArguments, ({ Cell }, ...given) => {
    const owner = Cell.GetTable();
    owner?.ensureGrid();
    const column = owner?.GetColumn(Cell.GetIndex(), Cell.GetRowIndex()) ?? [];
    return column.length > 0 && column.map((one) => setBackground(one, givenColor(...given))).every(Boolean);
  }),
});
