import { vmerge_Restart } from '../../common/base/codes/textFormatting.ts';
import { CParagraphBookmark } from '../annotations/CParagraphBookmark.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { CTable } from './CTable.ts';
import type { CTableCell } from './cell/CTableCell.ts';

// A merged cell takes in the texts of others. While changes are tracked, hidden bookmarks tell from which cell each came:
// files keep them, and the texts go back when the merge is rejected.

const names = /^_Cell\d+_(\d+)_(\d+)(?:_(\d+))?$/;

/** Marks the text of a cell that another one is about to take in, with the way from there to its own place. */
export function markTakenText(table: CTable, taker: CTableCell, cell: CTableCell): void {
  const { Content: blocks } = cell.Content;
  const id = table.LogicDocument?.GetBookmarksManager?.().GetNewBookmarkId();
  const [first, last] = [blocks[0]?.GetFirstParagraph(), blocks.at(-1)?.GetLastParagraph()];
  if (id === undefined || !first || !last) return;
  const rows = cell.Row!.Index - taker.Row!.Index;
  const columns = table.startColumnOf(cell) - table.startColumnOf(taker);
  // What it has taken in itself is no part of it.
  const { GridSpan: span = 1 } = cell.Pr.PrChange ?? cell.Pr;
  const name = `_Cell${id}_${rows}_${columns}${span > 1 ? `_${span}` : ''}`;
  first.AddToContent(0, new CParagraphBookmark(true, id, name));
  last.AddToContent(last.Content.length - 1, new CParagraphBookmark(false, id, name));
}

const marksIn = (cell: CTableCell): CParagraphBookmark[] =>
  cell.Content.GetAllParagraphs({ All: true }).flatMap(({ Content }) =>
    Content.filter((item) => item instanceof CParagraphBookmark),
  );

/** How many columns each taken cell had, by the row and the column in which it began: `1.2`. */
export function takenSpans(table: CTable): ReadonlyMap<string, number> {
  const spans = new Map<string, number>();
  for (const cell of table.allCells()) {
    // Cells that were merged may have been before.
    const takers = [{ id: '', row: cell.Row!.Index, column: table.startColumnOf(cell) }];
    for (const mark of marksIn(cell)) {
      const { BookmarkId: id } = mark;
      const [, rows, columns, span] = (mark.IsStart() && names.exec(mark.BookmarkName)) || [];
      const known = takers.findIndex((one) => one.id === id);
      if (!mark.IsStart() && known > 0) takers.splice(known, 1);
      if (rows === undefined) continue;
      const taker = takers.at(-1)!;
      const place = { id, row: taker.row + Number(rows), column: taker.column + Number(columns) };
      takers.push(place);
      spans.set(`${place.row}.${place.column}`, Math.max(1, Number(span ?? 1)));
    }
  }
  return spans;
}

const remove = (mark: CParagraphBookmark): void => mark.Parent?.RemoveFromContent(mark.GetPosInParent(), 1);

/** Drops the marks of a merge that is settled. Where it was rejected, texts go back to cells that are there, and empty. */
export function settleTakenTexts(table: CTable, isAccepted: boolean): void {
  for (const cell of table.allCells()) {
    const { Content: text } = cell;
    const marks = marksIn(cell);
    const blockOf = ({ Paragraph: paragraph }: CParagraphBookmark): CDocumentContentElementBase | undefined =>
      text.Content.find((block) => paragraph && block.GetAllParagraphs({ All: true }).includes(paragraph));
    for (const start of marks) {
      const [, rows, columns] = (start.IsStart() && names.exec(start.BookmarkName)) || [];
      const end = marks.find((mark) => !mark.IsStart() && mark.BookmarkId === start.BookmarkId);
      if (rows === undefined || !end) continue;
      const [first, last] = [blockOf(start), blockOf(end)];
      // What has gone along with another text is settled where that is now.
      if (!first || !last) continue;
      remove(start);
      remove(end);
      if (isAccepted) continue;
      const home = table.GetCellByStartGridCol(
        cell.Row!.Index + Number(rows),
        table.startColumnOf(cell) + Number(columns),
      );
      if (home && home !== cell && home.Content.IsEmpty()) table.moveBlocks(home, cell, first.Index, last.Index);
      // Nobody would see it in a cell that goes on the one above.
      else if (cell.IsMergedCell()) cell.SetVMerge(vmerge_Restart);
    }
  }
}
