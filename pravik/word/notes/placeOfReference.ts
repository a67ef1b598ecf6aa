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

/**
 * The column of a page in which the line with the reference to a note lies; -1 for none of them. It may have moved on since it was
 * laid out.
 */
export function columnOfReference(note: CFootEndnote, page: number): number {
  const run = note.Ref?.GetRun();
  const paragraph = run?.Paragraph;
  const line = run?.Get_RangesByPos(run.Content.indexOf(note.Ref!)).at(-1)?.Line;
  if (!paragraph || line === undefined) return -1;
  const own = paragraph.Pages.findIndex(({ StartLine, EndLine }) => line >= StartLine && line <= EndLine);
  if (own === -1 || paragraph.GetAbsolutePage(own) !== page) return -1;
  const column = paragraph.GetAbsoluteColumn(own);
  const isThere = paragraph
    .GetDocumentPositionFromObject()
    .every(
      ({ Class, Position }) =>
        !(Class as Partial<CTable>).IsTable?.() || isRowIn(Class as CTable, Position, page, column),
    );
  return isThere ? column : -1;
}
