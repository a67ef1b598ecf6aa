/*
 * Gives the table wrapper of text documents its methods and attaches the shared row and cell
 * methods to their wrappers. The methods common to documents and slides are spread in from
 * `tableMethods`; those added here deal with styles, placement, content controls, comments and
 * selection. Changes of format or place first pass through `trackTableFormat`, so that a tracked
 * change is recorded before the table is altered. Loading the module also sets
 * `published.wrapTable`, through which rows and cells find their way back to a table wrapper.
 */
import { c_oKweHAnchor, c_oKweTableSelectionType, c_oKweXAlign } from '../../common/base/codes/textFormatting.ts';
import { anything, argument, whole, wrapped } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor } from '../../common/builder/wrapper.ts';
import { keepNamesIn } from '../fields/formulas/keepCellNames.ts';
import { CTable } from '../table/CTable.ts';
import { commentArguments, commentOn } from './comments.ts';
import {
  ApiStyle,
  ApiTable,
  ApiTableCell,
  ApiTableRow,
  type BlockElement,
  blockElements,
  insertBlock,
  private_GetLogicDocument,
} from './frame.ts';
import { parentControl, removeBlock, replaceBlock, searchArguments, wrapInControl } from './paragraph.ts';
import { selectAllOf, selectForPerson } from './range.ts';
import {
  cellMethods,
  formatAll,
  givenText,
  published,
  rowMethods,
  searchAll,
  startAt,
  tableMethods,
  trackTableFormat,
} from './tableParts.ts';
import { ApiTablePr } from './tablePr.ts';
import { alignments, withPrChange } from './values.ts';

const table = methodFor<ApiTable>();

addWrapperMethods('ApiTable', ApiTable, 'table', {
  GetInternalId: table([], ({ Table }) => Table.Id),
  ...tableMethods,
  GetTablePr: table(
    [],
    ({ Table }) =>
      new ApiTablePr(Table.Pr.Copy(), {
        set(tablePr) {
          // Must run before `SetPr`. The script's record was copied earlier and knows nothing of a
          // change recorded now, so `withPrChange` also gets the table's present `Pr`.
          trackTableFormat(Table);
          Table.SetPr(withPrChange(tablePr, Table.Pr));
        },
      }),
  ),
  SetStyle: table(
    [wrapped([ApiStyle])],
    ({ Table }, { Style }) => {
      trackTableFormat(Table);
      Table.Set_TableStyle(Style.Id);
      return true;
    },
    { refused: false },
  ),
  Split: table(
    [wrapped([ApiTableCell]), whole(undefined, undefined, 1), whole(undefined, undefined, 1)],
    (own, cell, rows, columns) => {
      const { Table } = own;
      // The cell must belong to this very table; one from another table, or a count below 1, gives
      // null before the selection is touched.
      if (rows < 1 || columns < 1 || cell.Cell.GetTable() !== Table) return null;
      // No fallback cell is needed, as the check above has made sure that the given one is used.
      startAt(Table, cell, undefined);
      Table.SelectTable(c_oKweTableSelectionType.Cell);
      // The split works on the current cell selected just before, and takes columns ahead of rows,
      // the reverse of this method's own arguments.
      const isSplit = Table.CanSplitTableCells() && keepNamesIn(Table, () => Table.SplitTableCells(columns, rows));
      // Cleared whether or not the split worked, so the helper selection does not remain.
      Table.RemoveSelection();
      return isSplit ? own : null;
    },
  ),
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
      trackTableFormat(Table);
      // An inline table is aligned like a paragraph, while a floating one has a position instead
      // and is aligned relative to the text.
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
addWrapperMethods('ApiTableRow', ApiTableRow, 'tableRow', rowMethods);
addWrapperMethods('ApiTableCell', ApiTableCell, 'tableCell', cellMethods);
// Replaces the default that answers null, so that `GetParentTable` of rows and cells returns an
// `ApiTable`.
published.wrapTable = (table) => new ApiTable(table);

/** A table of a script stands in no text yet: it gets the width of the page's. */
export function createTable(columns: number, rows: number): ApiTable {
  const document = private_GetLogicDocument();
  // The width is shared out evenly: 165 mm over 3 columns makes 55 each.
  const width = document.SectPr.GetContentFrameWidth() / columns;
  // `CTable` takes rows before columns, while this function is called with columns first.
  const made = new CTable(null, document, true, rows, columns, Array(columns).fill(width));
  const style = document.Styles?.GetStyleIdByName('Table Grid');
  // A document without that style leaves the table with the look it was created with.
  if (style) made.Set_TableStyle(style);
  return new ApiTable(made);
}
