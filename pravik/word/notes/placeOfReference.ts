import type { CTable } from '../table/CTable.ts';
import type { CFootEndnote } from './CFootEndnote.ts';

/** A row that did not fit goes on to the next column, though its text has been laid out in this one. */
function isRowIn(table: CTable, row: number, page: number, column: number): boolean {
  return table.Pages.some(
    ({ FirstRow, LastRow }, own) =>
      FirstRow <= row &&
      row <= LastRow &&
      table.GetAbsolutePage(own) === page &&
      table.GetAbsoluteColumn(own) === column,
  );
}

/** Whether the line with the reference to a note lies in a column of a page: it may have moved on since it was laid out. */
export function isReferenceIn(note: CFootEndnote, page: number, column: number): boolean {
  const run = note.Ref?.GetRun();
  const paragraph = run?.Paragraph;
  const line = run?.Get_RangesByPos(run.Content.indexOf(note.Ref!)).at(-1)?.Line;
  if (!paragraph || line === undefined) return false;
  const own = paragraph.Pages.findIndex(({ StartLine, EndLine }) => line >= StartLine && line <= EndLine);
  if (own === -1 || paragraph.GetAbsolutePage(own) !== page || paragraph.GetAbsoluteColumn(own) !== column)
    return false;
  return paragraph
    .GetDocumentPositionFromObject()
    .every(
      ({ Class, Position }) =>
        !(Class as Partial<CTable>).IsTable?.() || isRowIn(Class as CTable, Position, page, column),
    );
}
