import type { Range } from '../base/Range.ts';
import { HeldCells } from '../sheet/cells/HeldCells.ts';
import { SelectionRange } from '../sheet/ranges/SelectionRange.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { accent, type GridMark } from './GridMark.ts';
import type { WorkbookView } from './WorkbookView.ts';

/** Cells that wait to be moved. */
export interface CutCells {
  readonly sheet: Worksheet;
  readonly range: Range;
}

const dashes = [5, 3];
/** So many cells are compared. */
const mostCells = 20_000;
const reference = /\$?[A-Z]{1,3}\$?\d+/g;

/** What was entered into cells. Their formulas may name others by other places later. */
function entriesOf({ sheet, range: { r1, c1, r2, c2 } }: CutCells): string {
  const entries: string[] = [];
  sheet.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell, row, col) => {
    if (!cell.hasContent()) return undefined;
    const entry = cell.isFormula() ? `=${cell.getFormula().replace(reference, '')}` : cell.getValueForEdit();
    entries.push(`${row - r1} ${col - c1} ${entry}`);
    return entries.length === mostCells || undefined;
  });
  return entries.join('\n');
}

/** Frames the cells that were cut, and the place to which a block is dragged. */
export class MovedFrame implements GridMark {
  /** The cells that were cut, and their place at that time. */
  private held: { readonly cells: HeldCells; readonly from: Range; readonly entries: string } | null = null;
  private target: Range | null = null;
  /** The cells that a document around the workbook shows, while somebody chooses them. */
  private size: CutCells | null = null;

  constructor(private readonly view: WorkbookView) {}

  /**
   * They stay where they are until somebody pastes them, whatever is edited before that; and they wait again when the paste is
   * taken back.
   */
  get cut(): CutCells | null {
    const { cells, from } = this.held ?? {};
    if (!cells?.areThere || cells.areMoved) return null;
    const range = cells.cells.ranges[0]!.clone();
    const isWhole = range.getWidth() === from!.getWidth() && range.getHeight() === from!.getHeight();
    return isWhole ? { sheet: cells.sheet, range } : null;
  }

  showCut(cut: CutCells | null): void {
    if (!cut && !this.held) return;
    this.held?.cells.drop();
    this.held = null;
    if (cut) {
      const cells = new SelectionRange(cut.sheet);
      cells.assign2(cut.range);
      this.held = { cells: new HeldCells(cut.sheet, cells), from: cut.range.clone(), entries: entriesOf(cut) };
    }
    this.view.requestPaint();
  }

  /** The same for who pastes. Cells that have got other content since stay: only what was copied of them is pasted. */
  takeCut(): CutCells | null {
    const { cut } = this;
    if (!cut || entriesOf(cut) === this.held!.entries) return cut;
    this.showCut(null);
    return null;
  }

  showTarget(target: Range | null): void {
    this.target = target;
    this.view.requestPaint();
  }

  showSize(size: CutCells | null): void {
    if (!size && !this.size) return;
    this.size = size;
    this.view.requestPaint();
  }

  paint(context: CanvasRenderingContext2D): void {
    const { view, cut, target, size } = this;
    const ranges = [...[cut, size].map((one) => (one?.sheet === view.sheet ? one?.range : null)), target];
    context.strokeStyle = accent;
    context.lineWidth = 2;
    context.setLineDash(dashes);
    view.paintInPanes(context, (boxOf) => {
      for (const range of ranges) {
        const box = range && boxOf(range);
        if (box) context.strokeRect(box.x, box.y, box.w - 1, box.h - 1);
      }
    });
  }
}
