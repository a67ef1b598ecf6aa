import { Range } from '../base/Range.ts';
import { commentAt, commentsOf, shownComment } from '../comments/CellComment.ts';
import { CellNote } from './CellNote.ts';
import type { GridMark } from './GridMark.ts';
import type { WorkbookView } from './WorkbookView.ts';

const size = 7;
const color = '#c8502b';

/** The corners of cells that have a comment, and what is said of the cell that is pointed at. */
export class CommentMarks implements GridMark {
  private readonly note: CellNote;
  private pointed: Range | null = null;

  constructor(private readonly view: WorkbookView) {
    this.note = new CellNote(view, '#ffffff');
  }

  /** The pointer is over a cell, or over none. */
  point(cell: Range | null): void {
    const isSame = cell ? (this.pointed?.isEqual(cell) ?? false) : !this.pointed;
    if (isSame) return;
    this.pointed = cell;
    this.showNote();
  }

  paint(context: CanvasRenderingContext2D): void {
    const { view } = this;
    const { sheet } = view;
    if (!sheet) return;
    for (const { row, col } of commentsOf(sheet)) {
      const cell = new Range(col, row, col, row);
      const box = view.isInView(cell) ? view.boxInView(cell) : null;
      if (!box || box.w <= 0 || box.h <= 0) continue;
      const [[start, x], y] = [view.sidesOf(box), box.y];
      const inner = x > start ? x - size : x + size;
      if (!view.isOverCells(inner, y)) continue;
      context.fillStyle = color;
      context.beginPath();
      context.moveTo(inner, y);
      context.lineTo(x, y);
      context.lineTo(x, y + size);
      context.fill();
    }
    this.showNote();
  }

  private showNote(): void {
    const { view, note, pointed } = this;
    const { sheet } = view;
    // That of the active cell stands beside it, with all that can be done.
    const isActive = pointed?.containsRange(view.activeCell) ?? false;
    const cell = isActive ? null : pointed;
    const comment = sheet && cell && commentAt(sheet, cell.r1, cell.c1);
    if (!cell || !comment) {
      note.hide();
      return;
    }
    note.show(cell, comment, () =>
      shownComment(sheet!, comment).said.map(({ author, text }) => [author, text] as const),
    );
  }
}
