import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import { withoutReachedEnd } from '../content/reachedEnd.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { NearPosition } from '../paragraph/caret/nearPosition.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';

/**
 * Takes lines out. Where a table or a control follows them, the cursor stands in that afterwards: until it is moved or something
 * else is done, the document knows that the lines belong before it.
 */
export function leaveGap(document: CDocument, remove: () => void): void {
  const target = document.getTargetContent();
  const [only, ...others] = target.getSelectedElements();
  const isWithin = only !== undefined && !others.length && !only.IsParagraph();
  const inner = isWithin ? (document.GetCurrentParagraph(true)?.Parent as CDocumentContentBase | null) : null;
  const text = inner ?? target;
  const lines = withoutReachedEnd(text.getSelectedElements());
  const before = lines[0]?.Prev;
  const behind = lines.at(-1)?.Next;
  remove();
  document.gap = behind && !behind.IsParagraph() && behind.Prev === before ? behind : null;
}

/**
 * Whether whole rows are selected, and can go without others: cells that begin in them may go on below. Controls that can't be
 * deleted keep their rows.
 */
export function areRowsApart(table: CTable): boolean {
  if (!table.IsRowSelection()) return false;
  const cells = ownCells(table);
  const { Start, End } = table.GetSelectedRowsRange();
  const { firstRow, lastRow } = table.blockOf(cells);
  return firstRow === Start && lastRow === End && table.mayGo(table.targetCells());
}

/** Those that are not the rest of a merged one above. */
const ownCells = (table: CTable): CTableCell[] => table.targetCells().filter((cell) => !cell.IsMergedCell());

/** Takes such rows out. The last ones of a table belong behind the row with the cursor, as long as that stands there. */
export function leaveGapOfRows(document: CDocument, table: CTable, remove: () => void): void {
  const isAtEnd = table.GetSelectedRowsRange().End === table.Content.length - 1;
  table.selectGivenCells(ownCells(table).map(({ Row, Index }) => ({ Row: Row!.Index, Cell: Index })));
  remove();
  const last = table.Content.at(-1) ?? null;
  document.gap = isAtEnd && table.CurCell?.Row === last && !last?.isLeftOut() ? last : null;
}

/** What lines were cut before, where the cursor still stands since then; null anywhere else. */
export function gapAt({ Paragraph: paragraph, ContentPos }: NearPosition): CDocumentContentElementBase | null {
  const behind = (paragraph.LogicDocument as CDocument | null)?.gap;
  if (!behind || 'CellsInfo' in behind) return null;
  const isThere = behind.GetFirstParagraph() === paragraph && paragraph.distanceOf(ContentPos) === 0;
  return isThere && behind.Parent?.Content[behind.Index] === behind ? behind : null;
}

/** A line of their own for lines that come back to such a place. */
export function openGap(cursor: NearPosition): NearPosition | null {
  const behind = gapAt(cursor);
  if (!behind) return null;
  const text = behind.Parent as CDocumentContentBase;
  const line = text.createParagraph();
  text.Internal_Content_Add(behind.Index, line);
  return { Paragraph: line, ContentPos: line.Get_StartPos() };
}
