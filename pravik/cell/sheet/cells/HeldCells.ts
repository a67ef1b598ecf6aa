import type { Range } from '../../base/Range.ts';
import type { MovedCells } from '../../belongings/cellChange.ts';
import type { SelectionRange } from '../ranges/SelectionRange.ts';
import type { Worksheet } from '../Worksheet.ts';

/** Selected cells for which something comes later: they are followed wherever they go. */
export class HeldCells {
  readonly cells: SelectionRange;
  /** What their removal has kept of them: its undo brings them back. Null while they are there. */
  private gone: { readonly kept: object | null } | null = null;
  private move: MovedCells | null = null;

  constructor(
    public sheet: Worksheet,
    cells = sheet.selectionRange,
  ) {
    this.cells = cells.clone();
    sheet.workbook.heldCells.add(this);
  }

  drop(): void {
    this.sheet.workbook.heldCells.delete(this);
  }

  get areThere(): boolean {
    return !this.gone && this.sheet.workbook.aWorksheets.includes(this.sheet);
  }

  /** They have gone to another place with a block, and nobody has taken that back. */
  get areMoved(): boolean {
    return this.move !== null;
  }

  /** The cells of the sheet have moved. `kept` is what the change has kept of those that it removed. */
  follow(placeOf: (range: Range) => Range | null, kept: object | null = null): void {
    if (!this.gone && !this.cells.follow(placeOf)) this.gone = { kept };
  }

  restore(kept: object): void {
    if (this.gone?.kept === kept) this.gone = null;
  }

  /** All of them have gone along with a block. */
  followMove(move: MovedCells): void {
    if (this.sheet !== move.sheet || !this.cells.ranges.every((range) => move.from.containsRange(range))) return;
    this.move = move;
    this.sheet = move.target;
    this.cells.setOffset(move.offset.row, move.offset.col);
  }
  undoMove(move: MovedCells): void {
    if (this.move !== move) return;
    this.move = null;
    this.sheet = move.sheet;
    this.cells.setOffset(-move.offset.row, -move.offset.col);
  }
}
